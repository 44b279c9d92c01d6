/* Starts the real PowerShell, with a console, which Wine gives only to what is started without a window. What would ask
 * the user, or for his own folder, goes to the stand-in, which knows what the test wants. */
#include <windows.h>
#include <wincrypt.h>
#include <wchar.h>

static int asks_user(const wchar_t *line) {
  static wchar_t script[65536];
  DWORD size = sizeof script - sizeof *script;
  const wchar_t *code = wcsstr(line, L"-EncodedCommand ");
  if (!code || !CryptStringToBinaryW(code + 16, 0, CRYPT_STRING_BASE64, (BYTE *)script, &size, 0, 0)) return 0;
  return wcsstr(script, L"ShowDialog") || wcsstr(script, L"MessageBox") || wcsstr(script, L"GetFolderPath");
}

int wmain(void) {
  static wchar_t program[MAX_PATH], line[32768];
  /* Ours is quoted, as whoever starts a program does it. */
  wchar_t *arguments = wcschr(GetCommandLineW() + 1, L'"');
  arguments = GetCommandLineW()[0] == L'"' && arguments ? arguments + 1 : wcschr(GetCommandLineW(), L' ');
  GetModuleFileNameW(NULL, program, MAX_PATH);
  wcscpy(wcsrchr(program, L'\\'), L"\\powershell_host.exe");
  if (asks_user(arguments)) wcscpy(program, L"C:\\relay\\powershell.exe");
  swprintf(line, 32768, L"\"%ls\"%ls", program, arguments);
  SetEnvironmentVariableW(L"DOTNET_EnableWriteXorExecute", L"0");

  STARTUPINFOW start = {sizeof start};
  GetStartupInfoW(&start);
  start.dwFlags |= STARTF_USESTDHANDLES;
  start.lpReserved2 = NULL;
  start.cbReserved2 = 0;
  start.hStdInput = GetStdHandle(STD_INPUT_HANDLE);
  start.hStdOutput = GetStdHandle(STD_OUTPUT_HANDLE);
  start.hStdError = GetStdHandle(STD_ERROR_HANDLE);
  /* It ends with us, but what it starts does not. */
  HANDLE job = CreateJobObjectW(NULL, NULL);
  JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits = {0};
  limits.BasicLimitInformation.LimitFlags =
      JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE | JOB_OBJECT_LIMIT_SILENT_BREAKAWAY_OK;
  SetInformationJobObject(job, JobObjectExtendedLimitInformation, &limits, sizeof limits);
  PROCESS_INFORMATION child;
  DWORD flags = CREATE_SUSPENDED | CREATE_NO_WINDOW;
  if (!CreateProcessW(program, line, NULL, NULL, TRUE, flags, NULL, NULL, &start, &child)) return 97;
  AssignProcessToJobObject(job, child.hProcess);
  ResumeThread(child.hThread);
  WaitForSingleObject(child.hProcess, INFINITE);
  DWORD code;
  GetExitCodeProcess(child.hProcess, &code);
  return code;
}
