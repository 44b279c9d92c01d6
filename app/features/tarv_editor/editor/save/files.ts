/** Opens saves and writes them back. The game may write the same file at any time. */

import { confirmFirst } from "../../../../page/actions/dialogs.ts";
import type { SaveChanges } from "../../shared/editor_api.ts";
import type { EditorFile, EditorFileKind } from "../../shared/editor_files.ts";
import { askApplication } from "../application.ts";
import { remember } from "../known_items.ts";
import { AccountNeeded, askEditor } from "../service.ts";
import { run, tell } from "../status_line.ts";
import { countOf } from "./draft.ts";
import { begin, changesIn, forgetChanges, type Session, saveState } from "./session.ts";

const { line } = saveState;

type Opened = Pick<EditorFile, "name" | "path" | "base64">;

async function open({ name, base64, path }: Opened, kind: EditorFileKind, account: string): Promise<void> {
  const file = { name, data: base64, account };
  const opened = await askEditor("open_save", { save: file });
  remember(opened.items);
  begin({ kind, path, file, opened });
}

async function openChosen(chosen: EditorFile | undefined, kind: EditorFileKind): Promise<void> {
  if (chosen) {
    saveState.locked = undefined;
    try {
      await open(chosen, kind, chosen.steamId);
    } catch (error) {
      if (error instanceof AccountNeeded) {
        Object.assign(saveState, { locked: { file: chosen, kind }, session: undefined });
      }
      throw error;
    }
  }
  tell(line, "");
}

async function mayLeave(): Promise<boolean> {
  const { session } = saveState;
  if (!session || !countOf(changesIn(session))) return true;
  const isSure = await confirmFirst(
    "Leave this save?",
    "Your changes to it are not saved.",
    "Leave without saving",
  );
  if (isSure) forgetChanges();
  return isSure;
}

export const chooseFile = (kind: EditorFileKind): Promise<void> =>
  run(line, "", async () => {
    if (await mayLeave()) await openChosen(await askApplication("openFile", { kind }), kind);
  });

export const openLast = (): Promise<void> =>
  run(line, "Opening…", async () => openChosen(await askApplication("reopenFile", { kind: "save" }), "save"));

export const unlock = (account: string): Promise<void> =>
  run(line, "Opening…", async () => {
    if (!saveState.locked) return;
    const { file, kind } = saveState.locked;
    await open(file, kind, account.replace(/\s/g, ""));
    tell(line, "");
    await askApplication("savePrefs", { steamId: account });
  });

/** What is to go may have gone by itself. */
const wanted = ({ items = [], ...changes }: SaveChanges): number =>
  countOf({ ...changes, items: items.filter(({ code }) => code !== null) });

/** Takes over what the game has saved since the file was opened. */
async function catchUp(session: Session): Promise<Session> {
  const { kind, path, file } = session;
  const now = await askApplication("reopenFile", { kind });
  if (now?.path !== path) {
    throw new Error("Another save was opened meanwhile. Use “Save as…” to keep your changes.");
  }
  if (now.base64 === file.data) return session;
  const changes = changesIn(session);
  await open(now, kind, file.account);
  const current = saveState.session as Session;
  if (wanted(changesIn(current)) < wanted(changes)) {
    throw new Error(
      "The game has saved meanwhile, and some items that you had changed are gone. Look at the rest, then save again.",
    );
  }
  return current;
}

async function write(
  session: Session,
  target: { overwrite: boolean; overwritePath?: string },
): Promise<void> {
  const { file, kind } = session;
  const { data } = await askEditor("change_save", { save: file, changes: changesIn(session) });
  const written = await askApplication("saveFile", {
    ...target,
    kind,
    suggestedName: file.name,
    base64: data,
  });
  if (!written) return tell(line, "");
  forgetChanges();
  await open({ ...written, base64: data }, kind, file.account).catch(() => {
    // It is written all the same, and what the page still shows is older.
    saveState.session = undefined;
  });
  tell(line, "Saved.", "ok");
}

export const save = (): Promise<void> =>
  run(line, "Saving…", async () => {
    if (!saveState.session) return;
    const session = await catchUp(saveState.session);
    await write(session, { overwrite: true, overwritePath: session.path });
  });

export const saveAs = (): Promise<void> =>
  run(line, "Saving…", async () => {
    if (saveState.session) await write(saveState.session, { overwrite: false });
  });
