import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import { test } from "node:test";
import { type LoginItem, loginItemCommand, setLoginItem } from "./login_item.ts";
import { thisMachine } from "./machine.ts";

const RUN = "HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run";

const item: LoginItem = { name: "ZORVTest", command: ["C:\\A & B\\brassfern.exe", "--hidden"] };
const started = '"C:\\A & B\\brassfern.exe" "--hidden"';

test("the program's path stays one, whatever is in it", () => {
  const { args } = loginItemCommand(item, true, thisMachine());
  assert.deepEqual(args, ["add", RUN, "/v", "ZORVTest", "/t", "REG_SZ", "/d", started, "/f"]);
});

test("Windows starts the program at sign-in for as long as that is wanted", {
  skip: process.platform !== "win32" && "only Windows has such a list",
}, async () => {
  const query = () => {
    const { file } = loginItemCommand(item, true, thisMachine());
    return execFileSync(file, ["query", RUN, "/v", item.name], { encoding: "utf8", stdio: "pipe" });
  };
  await setLoginItem(item, false);
  await setLoginItem(item, true);
  assert.ok(query().includes(started));
  await setLoginItem(item, false);
  assert.throws(query);
});
