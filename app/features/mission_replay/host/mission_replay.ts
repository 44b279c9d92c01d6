import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import { claimFolder } from "../../../desktop/system/claim_folder.ts";
import { documentsFolder } from "../../../desktop/system/documents_folder.ts";
import { openFolder } from "../../../desktop/system/open_link.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import type { PythonTools } from "../../../host/python/python_tools.ts";
import { messageOf } from "../../../shared/errors.ts";
import { textOf } from "../../../shared/loose_values.ts";
import { madeOnce } from "../../../shared/made_once.ts";
import { gameAction } from "../shared/game_commands.ts";
import { type SaveReplayReply, saveReplayOperations } from "../shared/save_replay.ts";
import { createBookmarks } from "./bookmarks.ts";
import { createRequestSaveReplay, type RequestSaveReplayOptions } from "./request_save_replay.ts";
import { createSaveAccess } from "./save_access.ts";
import { createSaveReplayService, type SaveReplayService } from "./save_replay_service.ts";
import { replaySaveRoot } from "./save_root.ts";
import { createSaveCodec, createSaveHelper } from "./save_tools.ts";

const ADVANCE_MS = 1500;

const SOMEBODY_ELSE =
  "This application runs twice, and the other one looks after mission replays. Close one of them.";

const SERVICE_ACTIONS: readonly string[] = [
  "status",
  "start",
  "advance",
  "stop",
  "restore",
  "backup_list",
  "bookmark_list",
  "bookmark_save",
  "bookmark_start",
];

interface MissionReplayOptions extends RequestSaveReplayOptions {
  profile: string;
  pythonTools: Pick<PythonTools, "runExternalPythonJson">;
  /** The program that opens and makes saves. */
  codecScript: string;
}

/** The one replay of this host. Nothing of it starts before it is first asked for. */
export function createMissionReplay({
  profile,
  pythonTools,
  codecScript,
  ...surroundings
}: MissionReplayOptions) {
  const storage = join(profile, "mission-replay");
  const request = createRequestSaveReplay(surroundings);
  let timer: NodeJS.Timeout | undefined;

  const localSaveReplay = madeOnce(async () => {
    const { platform, env } = process;
    const saveRoot = await replaySaveRoot({ platform, env, documentsFolder });
    // Two would send the game each command twice.
    const claim = await claimFolder(storage, () => {});
    if (!claim.owned) throw new Error(SOMEBODY_ELSE);
    process.once("exit", claim.release);
    const saves = createSaveAccess({
      saveRoot,
      helper: createSaveHelper(pythonTools),
      ...createSaveCodec(codecScript),
    });
    const service = createSaveReplayService({
      storage,
      saves,
      request,
      bookmarks: (capture) => createBookmarks({ folder: join(storage, "bookmarks"), saves, capture }),
    });
    timer = setInterval(keepGoing, ADVANCE_MS, service).unref();
    return service;
  });

  /** The run goes on, whatever the page shows. */
  async function keepGoing({ dispatch }: SaveReplayService): Promise<void> {
    try {
      if ((await dispatch("status")).active) await dispatch("advance");
    } catch {
      // Whoever asks how the run stands hears of it.
    }
  }

  async function openBackups(): Promise<SaveReplayReply> {
    try {
      await mkdir(storage, { recursive: true });
      await openFolder(storage);
      return { ok: true };
    } catch (error) {
      return { ok: false, message: messageOf(error) };
    }
  }

  async function openCharacterPicker(): Promise<SaveReplayReply> {
    const { ok, loaded, message } = await request(gameAction("status"));
    if (!ok || loaded !== true) {
      return { ok: false, message: textOf(message) || "Load a solo host character first." };
    }
    const reply = await request("load_character_late_join", { target_player: 0 });
    return { ...reply, ok: reply.ok === true };
  }

  async function askReplay(action: string, payload: unknown): Promise<SaveReplayReply> {
    try {
      return await (await localSaveReplay()).dispatch(action, payload);
    } catch (error) {
      return { ok: false, message: messageOf(error) };
    }
  }

  return {
    handlers: handlersOf(saveReplayOperations, {
      async saveReplay(_context, action, payload) {
        if (action === "backup") return openBackups();
        if (action === "picker") return openCharacterPicker();
        if (SERVICE_ACTIONS.includes(action)) return askReplay(action, payload);
        return { ok: false, message: "Unsupported replay action" };
      },
    }),
    stop: () => clearInterval(timer),
  };
}
