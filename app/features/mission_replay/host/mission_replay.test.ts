import assert from "node:assert/strict";
import { after, test } from "node:test";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import { createMissionReplay } from "./mission_replay.ts";

const none = () => assert.fail();

function startApplication(profile: string) {
  const replay = createMissionReplay({
    profile,
    codecScript: "",
    requestBridge: none,
    commandFailure: none,
    pythonTools: { runExternalPythonJson: none },
  });
  after(replay.stop);
  return () => replay.handlers.saveReplay({ sender: { id: 0 } }, "status");
}

test("of two applications that run side by side, one alone looks after the replay", async () => {
  const profile = temporaryFolder();
  process.env.ZORV_SAVE_ROOT = profile;
  assert.equal((await startApplication(profile)()).state, "idle");
  const { ok, message = "" } = await startApplication(profile)();
  assert.equal(ok, false);
  assert.match(message, /^This application runs twice/);
});
