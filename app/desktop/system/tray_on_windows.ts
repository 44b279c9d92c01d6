import { spawn } from "node:child_process";
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { createServer, type Socket } from "node:net";
import { POWERSHELL_COMPILER, powershell } from "./commands.ts";
import type { Machine } from "./machine.ts";
import type { TrayIcon } from "./tray.ts";

/** Both last as long as the PowerShell that has them, which we reach over a pipe: it ends when the pipe does. */
export async function stayOnWindows(
  { title, picture, menu }: TrayIcon,
  machine: Pick<Machine, "env">,
): Promise<() => Promise<unknown>> {
  const pipe = `zorv-tray-${randomUUID()}`;
  const server = createServer().listen(`\\\\.\\pipe\\${pipe}`);
  await once(server, "listening");
  const { file, args } = powershell(TRAY_SCRIPT, machine);
  const shown = spawn(file, args, {
    stdio: "ignore",
    windowsHide: true,
    env: {
      ...machine.env,
      ZORV_TRAY_PIPE: pipe,
      ZORV_TRAY_TITLE: title,
      ZORV_TRAY_PICTURE: picture,
      ZORV_TRAY_MENU: menu.map(({ label }) => label).join("|"),
    },
  });
  const ended = once(shown, "exit");
  const isGone = ended.then(() => {
    throw new Error("The icon in the tray could not be shown.");
  });
  try {
    const [socket] = (await Promise.race([once(server, "connection"), isGone])) as [Socket];
    socket.on("error", () => {});
    socket.on("data", (clicked) => {
      for (const item of clicked) menu[item]?.run();
    });
    return () => {
      socket.destroy();
      // Windows ends it with us, and would leave its icon in the tray.
      return ended;
    };
  } finally {
    isGone.catch(() => {});
    server.close();
  }
}

const TRAY_SCRIPT = `${POWERSHELL_COMPILER}
Add-Type -AssemblyName System.Windows.Forms, System.Drawing
Add-Type -Namespace Zorv -Name Tray -MemberDefinition @'
[DllImport("kernel32.dll")] static extern uint SetThreadExecutionState(uint flags);
const uint ES_CONTINUOUS = 0x80000000, ES_SYSTEM_REQUIRED = 1;
public static void HoldOffSleep() { SetThreadExecutionState(ES_CONTINUOUS | ES_SYSTEM_REQUIRED); }
[DllImport("user32.dll")] static extern bool AllowSetForegroundWindow(int process);
const int ASFW_ANY = -1;
public static void LetOthersComeForward() { AllowSetForegroundWindow(ASFW_ANY); }
'@
$pipe = New-Object System.IO.Pipes.NamedPipeClientStream '.', $env:ZORV_TRAY_PIPE, 'InOut', 'Asynchronous'
$pipe.Connect(10000)
$ended = $pipe.ReadAsync([byte[]]::new(1), 0, 1)
[Zorv.Tray]::HoldOffSleep()
# The click is ours, and so is the right to bring a window to the front; but the window is the browser's.
function Tell([byte]$item) {
  [Zorv.Tray]::LetOthersComeForward()
  $pipe.WriteByte($item)
}

# Started hidden, Windows hides the first window that is shown. The menu must not be that one.
$first = New-Object System.Windows.Forms.Form -Property @{ ShowInTaskbar = $false; Opacity = 0 }
$first.Show()
$first.Dispose()

$picture = New-Object System.Drawing.Bitmap $env:ZORV_TRAY_PICTURE
$tray = New-Object System.Windows.Forms.NotifyIcon -Property @{
  Icon = [System.Drawing.Icon]::FromHandle($picture.GetHicon()); Text = $env:ZORV_TRAY_TITLE
  ContextMenuStrip = New-Object System.Windows.Forms.ContextMenuStrip
}
$env:ZORV_TRAY_MENU.Split('|') | ForEach-Object {
  $item = $tray.ContextMenuStrip.Items.Add($_)
  $item.Tag = $tray.ContextMenuStrip.Items.Count - 1
  $item.add_Click({ Tell $this.Tag })
}
$tray.add_DoubleClick({ Tell 0 })
$tray.Visible = $true

$watch = New-Object System.Windows.Forms.Timer -Property @{ Interval = 500 }
$watch.add_Tick({ if ($ended.IsCompleted) { [System.Windows.Forms.Application]::Exit() } })
$watch.Start()
[System.Windows.Forms.Application]::Run()
# Left to itself, the icon would stay until the mouse comes near it.
$tray.Dispose()`;
