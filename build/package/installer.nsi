; Windows' installer, and its updates: the application runs it with "/S /D=" and its own folder. With "/BACK" as well, it
; takes the version that it has installed back.
; Given: FOLDER (what is installed), FILE, VERSION, PACKING, and where programs are signed SIGNER

Target amd64-unicode
SetCompressor ${PACKING}
Name "Brassfern"
OutFile "${FILE}"
InstallDir "$PROGRAMFILES64\Brassfern"
InstallDirRegKey HKLM "Software\Microsoft\Windows\CurrentVersion\Uninstall\Brassfern" "InstallLocation"
RequestExecutionLevel admin
ManifestDPIAware true
BrandingText "Brassfern ${VERSION}"

!include "MUI2.nsh"
!include "LogicLib.nsh"
!include "FileFunc.nsh"

!ifdef SIGNER
  !uninstfinalize '"${SIGNER}" "%1"' = 0
!endif

!define LISTED "Software\Microsoft\Windows\CurrentVersion\Uninstall\Brassfern"
!define PROGRAM "$INSTDIR\Plovrin.exe"
!define SHIPPED "$INSTDIR\resources"

!define ICON "app\resources\branding\brassfern.ico"
!define MUI_ICON "${FOLDER}/resources/app/resources/branding/brassfern.ico"
!define MUI_UNICON "${MUI_ICON}"
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_TEXT "Start Brassfern"
!define MUI_FINISHPAGE_RUN_FUNCTION startAsUser
!insertmacro MUI_PAGE_DIRECTORY
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE "English"

; The installer runs as an administrator, which the application should not.
Function startAsUser
  Exec '"$WINDIR\explorer.exe" "${PROGRAM}"'
FunctionEnd

; Until neither the application nor a virus scanner holds the file. Nobody sees a silent one wait, so it tries for half a
; minute; whoever looks on is soon told what to do.
!macro Insist CALL
  StrCpy $1 0
  ${IfNot} ${Silent}
    StrCpy $1 110
  ${EndIf}
  ${Do}
    System::Call '${CALL} i .r0'
    ${If} $0 <> 0
      ${Break}
    ${EndIf}
    IntOp $1 $1 + 1
    ${If} $1 > 120
      StrCpy $1 110
      ${If} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "Close Brassfern, then try again. If it has no window, quit it at its icon beside the clock." /SD IDCANCEL IDCANCEL`
        SetErrorLevel 3
        Abort "Brassfern was in use. It is still the version that it was."
      ${EndIf}
    ${EndIf}
    Sleep 250
  ${Loop}
!macroend

!macro Replace FROM TO
  !insertmacro Insist `kernel32::MoveFileExW(w "${FROM}", w "${TO}", i 9)`
!macroend

; Whenever this is cut off, one whole version is there: the executable starts what is in "resources", or else in
; "resources.new", and that of one version also starts the other.
!macro PutInPlace FROM ASIDE
  !insertmacro Replace "${FROM}" "${SHIPPED}.new"
  !insertmacro Replace "${SHIPPED}" "${ASIDE}"
  !insertmacro Replace "${SHIPPED}.new" "${SHIPPED}"
!macroend

!macro ExpectWritten
  ${If} ${Errors}
    SetErrorLevel 2
    Abort "The files could not be written. Make room on the disk, then try again."
  ${EndIf}
!macroend

; Gets a data file of the version that is there. What that one has not brought like this, the player has put in: it goes
; along. An error ends the search.
Function keepGameData
  StrLen $0 "${SHIPPED}\app\resources\"
  StrCpy $0 $R9 "" $0
  ReadINIStr $0 "${SHIPPED}\game_data.ini" "files" $0
  ClearErrors
  ${If} $0 != "ours"
    FileOpen $1 $R9 r
    FileSeek $1 0 END $2
    System::Call 'kernel32::CreateFileMappingW(p r1, p 0, i 2, i 0, i 0, p 0) p .r3'
    System::Call 'kernel32::MapViewOfFile(p r3, i 4, i 0, i 0, p 0) p .r4'
    ; The first eight bytes of its SHA-256, as a number.
    System::Call '*(l, l, l, l) p .r5'
    System::Call 'bcrypt::BCryptHash(p 0x41, p 0, i 0, p r4, i r2, p r5, i 32)'
    System::Call '*$5(l .r6)'
    System::Free $5
    System::Call 'kernel32::UnmapViewOfFile(p r4)'
    System::Call 'kernel32::CloseHandle(p r3)'
    FileClose $1
    ${If} $0 != $6
      StrLen $0 "${SHIPPED}"
      StrCpy $0 $R8 "" $0
      CreateDirectory "${SHIPPED}.part$0"
      CopyFiles /SILENT "$R9" "${SHIPPED}.part$0"
    ${EndIf}
  ${EndIf}
  Push ""
FunctionEnd

; Left there, it could fill the disk: then not even the reason could be written down. One with a window comes here only
; when that is closed: by then, the files may be those of the next one.
Function .onInstFailed
  ${If} ${Silent}
    RMDir /r "${SHIPPED}.part"
    Delete "${PROGRAM}.new"
  ${EndIf}
FunctionEnd

Section
  SetShellVarContext all
  ; The first call of a plugin would do so, and forget that a file could not be written.
  InitPluginsDir
  ; Two at once would take each other's files away: the second one waits for the first.
  System::Call 'kernel32::CreateMutexW(p 0, i 0, w "Brassfern Setup") p .r7'
  System::Call 'kernel32::WaitForSingleObject(p r7, i 30000)'
  ; Ours has a list of its files: a virus scanner may have taken the program alone.
  ${If} ${FileExists} "${SHIPPED}\*.*"
  ${AndIfNot} ${FileExists} "${PROGRAM}"
  ${AndIfNot} ${FileExists} "${SHIPPED}\package_files*"
    SetErrorLevel 2
    Abort "$INSTDIR belongs to another program. Choose a folder of its own."
  ${EndIf}
  ${If} ${FileExists} "${PROGRAM}"
  ${AndIfNot} ${FileExists} "$INSTDIR\Uninstall.exe"
  ${AndIf} ${Silent}
    StrCpy $2 "portable"
  ${EndIf}
  ${IfNot} ${FileExists} "${SHIPPED}\*.*"
    Rename "${SHIPPED}.new" "${SHIPPED}"
  ${EndIf}
  RMDir /r "${SHIPPED}.new"
  RMDir /r "${SHIPPED}.part"

  ${GetParameters} $3
  ClearErrors
  ${GetOptions} $3 "/BACK" $3
  ${IfNot} ${Errors}
    ${IfNot} ${FileExists} "${SHIPPED}.old\*.*"
    ${OrIfNot} ${FileExists} "${PROGRAM}.old"
      SetErrorLevel 2
      Abort "There is no version before this one."
    ${EndIf}
    !insertmacro Replace "${PROGRAM}.old" "${PROGRAM}"
    !insertmacro PutInPlace "${SHIPPED}.old" "${SHIPPED}.part"
    RMDir /r "${SHIPPED}.part"
    ${If} $2 != "portable"
      ReadRegStr $3 HKLM "${LISTED}" "VersionBefore"
      WriteRegStr HKLM "${LISTED}" "DisplayVersion" $3
    ${EndIf}
    Return
  ${EndIf}
  RMDir /r "${SHIPPED}.old"

  ClearErrors
  SetOutPath "${SHIPPED}.part"
  File /r "${FOLDER}\resources\*.*"
  SetOutPath "$INSTDIR"
  File "/oname=Plovrin.exe.new" "${FOLDER}\Plovrin.exe"
  ${If} ${FileExists} "${PROGRAM}"
    System::Call 'kernel32::CopyFileW(w "${PROGRAM}", w "${PROGRAM}.old", i 0) i .r0'
    ${If} $0 = 0
      SetErrors
    ${EndIf}
  ${EndIf}
  !insertmacro ExpectWritten
  ${If} ${FileExists} "${SHIPPED}\game_data.ini"
    ${Locate} "${SHIPPED}\app\resources" "/L=F" keepGameData
    !insertmacro ExpectWritten
  ${EndIf}

  !insertmacro Replace "${PROGRAM}.new" "${PROGRAM}"
  ${If} ${FileExists} "${SHIPPED}\*.*"
    !insertmacro PutInPlace "${SHIPPED}.part" "${SHIPPED}.old"
  ${Else}
    !insertmacro Replace "${SHIPPED}.part" "${SHIPPED}"
  ${EndIf}

  ; Whoever has unpacked an archive wants nothing outside its folder, unless he runs this himself.
  ${If} $2 != "portable"
    ${IfNot} ${FileExists} "$INSTDIR\Uninstall.exe"
      CreateShortcut "$SMPROGRAMS\Brassfern.lnk" "${PROGRAM}" "" "${SHIPPED}\${ICON}"
    ${EndIf}
    WriteUninstaller "$INSTDIR\Uninstall.exe"
    ReadRegStr $3 HKLM "${LISTED}" "DisplayVersion"
    WriteRegStr HKLM "${LISTED}" "VersionBefore" $3
    WriteRegStr HKLM "${LISTED}" "DisplayName" "Brassfern"
    WriteRegStr HKLM "${LISTED}" "DisplayVersion" "${VERSION}"
    WriteRegStr HKLM "${LISTED}" "DisplayIcon" "${SHIPPED}\${ICON}"
    WriteRegStr HKLM "${LISTED}" "InstallLocation" "$INSTDIR"
    WriteRegStr HKLM "${LISTED}" "UninstallString" '"$INSTDIR\Uninstall.exe"'
    WriteRegDWORD HKLM "${LISTED}" "NoModify" 1
    WriteRegDWORD HKLM "${LISTED}" "NoRepair" 1
  ${EndIf}
  System::Call 'kernel32::ReleaseMutex(p r7)'
SectionEnd

; What the user has saved lies elsewhere, and stays.
Section "Uninstall"
  SetShellVarContext all
  ; Windows would rename one that runs, but does not delete it.
  ${If} ${FileExists} "${PROGRAM}"
    !insertmacro Insist `kernel32::DeleteFileW(w "${PROGRAM}")`
  ${EndIf}
  Delete "${PROGRAM}.old"
  RMDir /r "${SHIPPED}"
  RMDir /r "${SHIPPED}.old"
  Delete "$SMPROGRAMS\Brassfern.lnk"
  DeleteRegKey HKLM "${LISTED}"
  Delete "$INSTDIR\Uninstall.exe"
  RMDir "$INSTDIR"
SectionEnd
