/** What can be done with a shared folder as a whole. */

import { askPlayer } from "../../../page/actions/dialogs.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { copyAndTell, countedItems } from "../../../page/controls/lines.ts";
import { changeSavedItemsInHost } from "../../saved_items/page/index.ts";
import { askLibrary } from "./ask_library.ts";
import { openSubmission } from "./folder_list.ts";
import { folderEls, openState } from "./folder_view.ts";
import { answer, doOnce } from "./panel_steps.ts";

const { communityCopyStatus: status, communityDestination } = folderEls;

const openId = (): string => openState.communityFolder?.id ?? "";

export const importFolder = () =>
  doOnce(`import ${openId()} ${getValue(communityDestination)}`, status, async () => {
    const { communityFolder: open } = openState;
    if (!open) return;
    const { id, digest } = open;
    answer(status, "Saving the folder…");
    const wanted = getValue(communityDestination);
    // The host has it at hand then: while it imports, all other changes to the saved items wait.
    await askLibrary("get", { id });
    const { imported, destination } = await changeSavedItemsInHost(() =>
      askLibrary("import", { id, digest, destination: wanted }),
    );
    answer(status, `Imported ${countedItems(imported)} into “${destination}”.`, "ok");
  });

export const copyShareLink = () =>
  doOnce(`link ${openId()}`, status, async () => {
    const { communityFolder: open } = openState;
    if (!open) return;
    const { endpoint } = await askLibrary("info");
    const link = `${endpoint}/share/${open.id}`;
    await copyAndTell(link, status, "Share link copied.", "The share link could not be copied.");
  });

const WITHDRAWAL = {
  title: "Withdraw submission",
  text: "Withdraw this submission from the online library? Existing imported copies are unaffected.",
  confirm: "Withdraw",
};

export const withdrawSubmission = () =>
  doOnce(`withdraw ${openId()}`, status, async () => {
    const { communityFolder: open } = openState;
    if (!open || !(await askPlayer(WITHDRAWAL))) return;
    await askLibrary("withdraw", { id: open.id });
    if (openState.communityFolder === open) await openSubmission(open.id);
  });
