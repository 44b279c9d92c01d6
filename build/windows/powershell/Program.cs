using System;
using System.Runtime.InteropServices;
using Microsoft.PowerShell;

static class Program {
  [DllImport("kernel32.dll")] static extern IntPtr GetCurrentProcess();
  [DllImport("kernel32.dll")] static extern bool TerminateProcess(IntPtr process, int code);

  [STAThread]
  static void Main(string[] arguments) {
    int code = UnmanagedPSEntry.Start(arguments, arguments.Length);
    Console.Out.Flush();
    Console.Error.Flush();
    // Left to end by itself, .NET hangs on Wine now and then.
    TerminateProcess(GetCurrentProcess(), code);
  }
}
