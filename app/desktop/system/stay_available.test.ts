import assert from "node:assert/strict";
import { test } from "node:test";
import { noDesktop, startDesktop } from "../../../test/linux_desktop.ts";
import { until } from "../../../test/until.ts";
import { thisMachine } from "./machine.ts";
import { stayAvailable } from "./stay_available.ts";

const icon = { title: "Söhne", picture: "/pictures/logo.png", menu: [] };

test("the desktop's panel shows the icon and its menu, and the computer stays awake, until that ends", {
  skip: noDesktop,
}, async () => {
  const desktop = await startDesktop();
  const panel = await desktop.startPanel();
  const clicked: string[] = [];
  const menu = ["Open", "Quit"].map((label) => ({ label, run: () => void clicked.push(label) }));
  const end = stayAvailable({ ...icon, menu }, assert.ifError, { ...thisMachine(), ...desktop });
  await panel.hasIcon();
  await until("the computer knows why not to sleep", () => panel.reasonsNotToSleep.length);
  assert.deepEqual(panel.reasonsNotToSleep, ["Söhne"]);
  const { Title, IconThemePath, IconName, Status } = await panel.properties();
  assert.deepEqual([Title, IconThemePath, IconName, Status], ["Söhne", "/pictures", "logo", "Active"]);

  assert.deepEqual(await panel.menuItems(), ["Open", "Quit"]);
  await panel.choose("Quit");
  const item = { ...panel.icon(), path: "/StatusNotifierItem", api: "org.kde.StatusNotifierItem" };
  await panel.bus.call({ ...item, member: "Activate" }, "ii", 10, 10);
  assert.deepEqual(clicked, ["Quit", "Open"]);
  await assert.rejects(panel.bus.call({ ...item, member: "Explode" }), /has no .*Explode/);

  end();
  await panel.iconGoes();
  panel.bus.close();
});

test("a panel that comes later still gets the icon", { skip: noDesktop }, async () => {
  const desktop = await startDesktop();
  const end = stayAvailable(icon, assert.ifError, { ...thisMachine(), ...desktop });
  for (const _ of ["the first", "the one after its crash"]) {
    const panel = await desktop.startPanel();
    await panel.hasIcon();
    panel.bus.close();
  }
  end();
});

test("where there is no desktop, the caller hears of it", async () => {
  const env = { DBUS_SESSION_BUS_ADDRESS: "unix:path=/nowhere" };
  const error = await new Promise((failed) => {
    stayAvailable(icon, failed, { ...thisMachine(), platform: "linux", env })();
  });
  assert.match(String(error), /ENOENT|EACCES/);
});
