import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { notOnWindows } from "../../test/not_on_windows.ts";
import { temporaryFolder } from "../../test/temporary_folder.ts";
import { startBrowser } from "./browser.ts";

test("a browser that may not start its sandbox ends with what to do about it", {
  skip: notOnWindows.scripts,
}, async () => {
  const dataFolder = temporaryFolder();
  const executable = join(dataFolder, "browser");
  const last = [
    "[7:7:1226/075610.0:ERROR:content/browser/zygote_host/zygote_host_impl_linux.cc:130] No usable sandbox! If this",
    "[7:7:1226/075610.0:FATAL:zygote_host_impl_linux.cc(117)] No usable sandbox! Update your kernel",
    "[7:7:1226/075610.0:FATAL:sandbox/linux/suid/client/setuid_sandbox_host.cc:172] The SUID sandbox helper",
  ];
  for (const words of last) {
    writeFileSync(executable, `#!/bin/sh\necho '${words}' >&2; exit 1`, { mode: 0o755 });
    const start = { dataFolder, windowClass: "", firstPage: "", bounds: {}, headless: true };
    const { firstPage } = startBrowser(executable, { ...start, devtoolsPort: undefined });
    await assert.rejects(firstPage, /does not let it start its sandbox/, words);
  }
});
