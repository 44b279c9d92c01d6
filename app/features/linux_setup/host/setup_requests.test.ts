import assert from "node:assert/strict";
import { test } from "node:test";
import { createOperationRegistry } from "../../../host/operation_registry.ts";
import type { GameSetupResult } from "../../game_files/shared/index.ts";
import type { SetupService } from "./linux_setup_service.ts";
import { setupRequests } from "./setup_requests.ts";

test("nothing is installed twice at once, and a game that was left open may be finished", async () => {
  const ends: ((state: GameSetupResult["state"]) => void)[] = [];
  const install: SetupService["install"] = () =>
    new Promise((resolve) => {
      ends.push((state) => resolve({ ok: true, message: "", game: { state, message: "" } }));
    });
  let hasQuit = false;
  const launchInstalled = async () => {};
  const { handlers, isInstalling } = setupRequests({
    service: { install, launchInstalled } as unknown as SetupService,
    onProgress() {},
    quit() {
      hasQuit = true;
    },
  });
  const registry = createOperationRegistry();
  registry.registerDesktopHandlers(handlers);
  const ask = async (name: string, ...args: unknown[]) =>
    (await registry.callFromPage(1, name, args)) as { ok: boolean; message?: string };
  const choice = { gameRoot: "", setupGame: true };

  assert.match((await ask("launch")).message ?? "", /^Install ZORV before/);
  assert.equal((await ask("install", { ...choice, setupGame: "yes" })).message, "Invalid setup options.");
  for (const state of ["pending", "installed"] as const) {
    const installation = ask("install", choice);
    assert.equal((await ask("install", choice)).message, "Installation is already running.");
    assert.equal((await ask("chooseGame")).ok, false);
    assert.match((await ask("launch")).message ?? "", /^Wait for game setup/);
    assert.equal(isInstalling(), true);
    ends.pop()?.(state);
    assert.equal((await installation).ok, true);
  }
  assert.match((await ask("install", choice)).message ?? "", /^ZORV is already installed\./);
  assert.equal((await ask("launch")).ok, true);
  await new Promise(setImmediate);
  assert.equal(hasQuit, true);
});
