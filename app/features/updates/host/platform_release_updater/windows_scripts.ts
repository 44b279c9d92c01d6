/** The scripts get what they need as data, in one argument: nothing in it can become a command. */
const DATA = `$ErrorActionPreference = 'Stop'
$data = [Text.Encoding]::UTF8.GetString([Convert]::FromBase64String($args[0])) | ConvertFrom-Json`;

export const encoded = (data: object): string => Buffer.from(JSON.stringify(data)).toString("base64");

/** Starts the other script and ends. What Node.js starts itself ends with it; what that starts does not. */
export const WINDOWS_BOOTSTRAP_SCRIPT = `${DATA}
$arguments = '-NoProfile -NonInteractive -ExecutionPolicy Bypass -File "' + $data.script + '" ' + $data.payload
$helper = Start-Process "$PSHOME\\powershell.exe" $arguments -WindowStyle Hidden -PassThru \`
  -RedirectStandardOutput $data.stdout -RedirectStandardError $data.stderr
[IO.File]::WriteAllText($data.pidFile, $helper.Id)
exit 0
`;

/**
 * Installs the update once the application has allowed it and ended, and starts what is installed then. A version that
 * fails at once is taken back: what ends it later is no fault of the update. Only the installer runs as an
 * administrator, so nobody may change it between its check and its start.
 */
export const WINDOWS_HANDOFF_SCRIPT = `${DATA}
function Save-Problem($problem) { [IO.File]::WriteAllText($data.errorLog, $problem.Exception.GetBaseException().Message) }
function Start-Program($file, $arguments, $verb) {
  $start = New-Object Diagnostics.ProcessStartInfo $file, $arguments
  $start.UseShellExecute = $true
  $start.WorkingDirectory = $data.target
  if ($verb) { $start.Verb = $verb }
  # A virus scanner may still hold what was just installed.
  for ($tries = 0; $tries -lt 50; $tries++) {
    try { [IO.File]::OpenRead($file).Close(); break } catch { Start-Sleep -Milliseconds 100 }
  }
  [Diagnostics.Process]::Start($start)
}
function Invoke-Installer($arguments) {
  $held = [IO.File]::Open($data.installer, 'Open', 'Read', 'Read')
  try {
    $digest = [BitConverter]::ToString([Security.Cryptography.SHA256]::Create().ComputeHash($held))
    if ($digest.Replace('-', '') -ne $data.sha256) { throw 'The installer has changed since it was downloaded.' }
    $installer = Start-Program $data.installer $arguments $(if ($data.elevate) { 'runas' })
    $installer.WaitForExit()
    if ($installer.ExitCode -ne 0) { throw "Installer exited with code $($installer.ExitCode)" }
  } finally {
    $held.Close()
  }
  if (-not [IO.File]::Exists($data.executable)) { throw 'Updated executable is missing' }
}
function Test-Permission {
  try { [IO.File]::ReadAllText($data.authorizeFile).Trim() -ceq $data.readyToken } catch { $false }
}
function Test-Version {
  try {
    $version = Start-Program $data.executable ''
    -not $version.WaitForExit(60000) -or $version.ExitCode -eq 0
  } catch {
    $false
  }
}

if ($data.readyFile) {
  try {
    [IO.File]::WriteAllText($data.readyFile, $data.readyToken)
    $end = (Get-Date).AddSeconds(15)
    while (-not (Test-Permission)) {
      if ((Get-Date) -gt $end) { throw 'Updater activation was not authorized after helper startup' }
      Start-Sleep -Milliseconds 50
    }
  } catch {
    Save-Problem $_
    exit 1
  }
}

$application = Get-Process -Id $data.waitPid -ErrorAction SilentlyContinue
if ($application) { $application.WaitForExit() }

try {
  Invoke-Installer $data.arguments
  if (Test-Version) { exit 0 }
  Invoke-Installer "/BACK $($data.arguments)"
  throw 'The new version failed at once and was taken back.'
} catch {
  Save-Problem $_
}
if ([IO.File]::Exists($data.executable)) { $null = Start-Program $data.executable '' }
exit 1
`;
