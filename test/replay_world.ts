import { readFileSync } from "node:fs";
import { join } from "node:path";
import { after } from "node:test";
import { createBookmarks } from "../app/features/mission_replay/host/bookmarks.ts";
import { createSaveAccess, type SaveAccess } from "../app/features/mission_replay/host/save_access.ts";
import {
  createSaveReplayService,
  type SaveReplayService,
} from "../app/features/mission_replay/host/save_replay_service.ts";
import { createSaveHelper } from "../app/features/mission_replay/host/save_tools.ts";
import type { SaveReplayReply } from "../app/features/mission_replay/shared/save_replay.ts";
import { decryptSave, makeSave, openSave } from "../app/features/save_files/host/index.ts";
import { createPythonTools } from "../app/host/python/python_tools.ts";
import type { ActionReply } from "../app/shared/bridge.ts";
import { saveOfText } from "../practice/character_save.ts";
import { loadCharacter } from "../practice/features/character_saves.ts";
import { writePracticeSaves } from "../practice/saves.ts";
import { perform, startGameState } from "../practice/state.ts";
import { temporaryFolder } from "./temporary_folder.ts";

const python = createPythonTools({ packaged: false, resources: ".", toolFolder: "app/python" });
after(python.stop);

/** As the application reads and edits the saves below a folder, without a thread for each. */
export const practiceSaveAccess = (saveRoot: string, whileDecrypting = () => {}): SaveAccess =>
  createSaveAccess({
    saveRoot,
    helper: createSaveHelper(python),
    async decrypt(save, account) {
      whileDecrypting();
      return new TextDecoder().decode(await openSave(save, account));
    },
    encrypt: makeSave,
  });

/** Stands between the service and the game; by default it hands every action over. */
type Road = (action: string, perform: () => ActionReply) => ActionReply | Promise<ActionReply>;

export type ReplayWorld = Awaited<ReturnType<typeof replayWorld>>;

/** A replay service on the practice game, with real saves, on a clock that only waiting moves. */
export async function replayWorld(party = ["Alice"]) {
  const folder = temporaryFolder();
  const storage = join(folder, "mission-replay");
  const files = await writePracticeSaves(folder);
  const game = startGameState(party, files);
  const saves = practiceSaveAccess(files.root);

  const world = {
    files,
    storage,
    game,
    /** Free to change at any time, as the game is. */
    saves,
    now: 1_000_000,
    /** The actions that the game was sent, without the name that all share. */
    sent: [] as string[],
    road: ((_action, perform) => perform()) as Road,
    saveIn: (file: string) =>
      saveOfText(new TextDecoder().decode(decryptSave(readFileSync(file), files.account))),

    /** Another one begins with what is on the disk. */
    startHost: () =>
      createSaveReplayService({
        storage,
        saves,
        bookmarks: (capture) => createBookmarks({ folder: join(storage, "bookmarks"), saves, capture }),
        request: async (action, payload = {}) => {
          const name = action.replace("mission_save_replay_", "");
          world.sent.push(name);
          return world.road(name, () => perform(game, action, payload, world.now));
        },
        now: () => world.now,
        async wait(milliseconds) {
          world.now += milliseconds;
        },
      }),

    /** As the player does it in the game. */
    load(slot: string): void {
      loadCharacter(game, slot, world.now);
      world.now += 5000;
    },

    /** As the host's timer does it, until the run ends or no longer gets anywhere. */
    async finish({ dispatch }: Pick<SaveReplayService, "dispatch">): Promise<SaveReplayReply> {
      const endsAt = world.now + 300_000;
      for (;;) {
        const status = await dispatch("advance");
        if (!status.active || !status.ok || world.now > endsAt) return status;
        world.now += 1500;
      }
    },
  };
  return world;
}
