/** Opens saves and writes them back. The game may write the same file at any time. */

import { askPlayer } from "../../../../page/actions/dialogs.ts";
import type { SaveChanges } from "../../shared/editor_api.ts";
import {
  type EditorFile,
  type EditorFileKind,
  MAY_BE_LOADED,
  type TarvEditorPrefs,
} from "../../shared/editor_files.ts";
import { askApplication, OwnPlaceChosen } from "../application.ts";
import { itemOf, readItems, remember } from "../known_items.ts";
import { AccountNeeded, askEditor } from "../service.ts";
import { run, tell } from "../status_line.ts";
import { countOf } from "./draft.ts";
import { allRows, begin, changesIn, isKept, isUnsaved, keep, type Session, saveState } from "./session.ts";

const { line } = saveState;

type Opened = Pick<EditorFile, "name" | "path" | "base64">;

/** Without `changes`, they are those that are kept for it. */
async function open(
  { name, base64, path }: Opened,
  kind: EditorFileKind,
  account: string,
  changes?: SaveChanges,
): Promise<void> {
  const file = { name, data: base64, account };
  const opened = await askEditor("open_save", { save: file });
  remember(opened.items);
  begin({ kind, path, file, opened }, changes);
  // Those that he has changed or added are in no file, and a page that was loaded anew has forgotten them.
  const unknown = allRows().flatMap(({ code }) => (itemOf(code) ? [] : code));
  if (unknown.length) await readItems(unknown).catch(() => {});
}

const PREFS = {
  save: (path: string): Partial<TarvEditorPrefs> => ({ lastSaveFile: path, lastSaveFolder: "" }),
  profile: (path: string): Partial<TarvEditorPrefs> => ({ lastProfileFile: path, lastProfileFolder: "" }),
};

/** The application opens the file again that it remembers: another may have been chosen since, also in vain. */
function rememberLast(kind: EditorFileKind): Promise<unknown> {
  const steamId = saveState.session?.file.account;
  const prefs = { ...PREFS[kind](saveState.lastPaths[kind]), ...(steamId && { steamId }) };
  return askApplication("savePrefs", prefs).catch(() => {});
}

async function readLast(kind: EditorFileKind): Promise<EditorFile | undefined> {
  await rememberLast(kind);
  return askApplication("reopenFile", { kind });
}

async function openChosen(chosen: EditorFile | undefined, kind: EditorFileKind): Promise<void> {
  if (chosen) {
    try {
      await openOther(chosen, kind);
    } catch (error) {
      if (!saveState.locked) await rememberLast(kind);
      throw error;
    }
  }
  tell(line, "");
}

async function openOther(chosen: EditorFile, kind: EditorFileKind): Promise<void> {
  // Whoever has loaded the page anew wants to go on where he was.
  const isBack = !saveState.session && isKept(chosen.path);
  if (isUnsaved() && !isBack && !(await mayLeave())) return void (await rememberLast(kind));
  saveState.locked = undefined;
  try {
    await open(chosen, kind, chosen.steamId, isBack ? undefined : {});
  } catch (error) {
    if (error instanceof AccountNeeded) {
      if (!isBack) keep("", {});
      saveState.lastPaths[kind] = chosen.path;
      Object.assign(saveState, { locked: { file: chosen, kind }, session: undefined });
    }
    throw error;
  }
}

const mayLeave = () =>
  askPlayer({
    title: "Leave this save?",
    text: "Your changes to it are not saved.",
    confirm: "Leave without saving",
  });

export const chooseFile = (kind: EditorFileKind): Promise<void> =>
  run(line, "", async () => openChosen(await askApplication("openFile", { kind }), kind));

export const openLast = (kind: EditorFileKind): Promise<void> =>
  run(line, "Opening…", async () => openChosen(await readLast(kind), kind));

/** What was not saved when the page was loaded anew is in sight again. */
export async function goOn(): Promise<void> {
  const kind = (["save", "profile"] as const).find((kind) => isKept(saveState.lastPaths[kind]));
  if (kind && isUnsaved()) await openLast(kind);
}

/** The file is another one now, and the player wants that one. */
export const openAgain = (path: string): Promise<void> =>
  run(line, "", async () => {
    const { session } = saveState;
    if (isKept(path)) keep("", {});
    if (session?.path === path) await openChosen(await readLast(session.kind), session.kind);
  });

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
  const now = await readLast(kind);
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

/** The file may be gone, damaged or another one: “Save as…” is how the player keeps what is here. */
const catchUpIfPossible = (session: Session): Promise<Session> =>
  catchUp(session).catch((error) => {
    if (saveState.session !== session) throw error;
    return session;
  });

const isPlaying = async (): Promise<boolean> =>
  (await askApplication("gameState", undefined))?.isPlaying !== false;

/** What is in the save that the game does not have loaded, as the player has said. Once it writes it, it has. */
let notLoaded = "";

/** Over the file that is open, unless the player wants to leave it in the game first. */
async function writeOver(session: Session, latest = catchUp): Promise<void> {
  const mayBeLoaded = await isPlaying();
  let current = await latest(session);
  // What he has said ends in the main menu: from there, he may load this one.
  if (!mayBeLoaded) notLoaded = "";
  else if (current.file.data !== notLoaded) {
    const question = { title: "Save while you are playing?", text: MAY_BE_LOADED, confirm: "Save anyway" };
    if (!(await askPlayer(question))) return tell(line, "");
    // He may have taken his time, and be there by now.
    notLoaded = (await isPlaying()) ? current.file.data : "";
    current = await latest(current);
  }
  await write(current, { overwrite: true });
}

/** The game can load a copy wherever it is known whose save it is. */
const nameOfCopy = ({ name, account }: Session["file"]): string =>
  account ? name.replace(/\.\w+$/, ".sav") : name;

async function write(session: Session, { overwrite }: { overwrite: boolean }): Promise<void> {
  const {
    file,
    kind,
    path,
    drafts: [draft],
  } = session;
  const name = overwrite ? file.name : nameOfCopy(file);
  const { data } = await askEditor("change_save", { save: file, changes: changesIn(session), name });
  const written = await askApplication("saveFile", {
    overwrite,
    overwritePath: path,
    kind,
    suggestedName: name,
    base64: data,
    account: file.account,
  });
  if (!written) return tell(line, "");
  const { base64, account } = written.sealed ?? { base64: data, account: file.account };
  if (written.path === path && file.data === notLoaded) notLoaded = base64;
  // From here on the file has them, also if the page is loaded anew before it has read it. He could go on meanwhile.
  Object.assign(session, { path: written.path, stored: draft });
  keep(written.path, changesIn(session));
  await open({ ...written, base64 }, kind, account).catch(() => {
    // It is written all the same, and what the page still shows is older.
    saveState.lastPaths[kind] = written.path;
    saveState.session = undefined;
  });
  tell(line, "Saved.", "ok");
}

export const save = (): Promise<void> =>
  run(line, "Saving…", async () => {
    const { session } = saveState;
    if (!session || !countOf(changesIn(session))) return tell(line, "");
    await writeOver(session);
  });

export const saveAs = (): Promise<void> =>
  run(line, "Saving…", async () => {
    const { session } = saveState;
    if (!session) return;
    const current = await catchUpIfPossible(session);
    await write(current, { overwrite: false }).catch((error) => {
      if (!(error instanceof OwnPlaceChosen)) throw error;
      return writeOver(current, catchUpIfPossible);
    });
  });
