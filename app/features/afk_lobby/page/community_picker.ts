/** Takes all items of a folder that other players share, without saving them here first. */

import { answerIn, type Told } from "../../../page/actions/answers.ts";
import { onClick, once } from "../../../page/controls/clicks.ts";
import { getValue } from "../../../page/controls/fields.ts";
import { countedItems, grouped } from "../../../page/controls/lines.ts";
import { setRows } from "../../../page/controls/list_rows.ts";
import { elementGroup } from "../../../page/elements.ts";
import { messageOf } from "../../../shared/errors.ts";
import { askLibrary, createFolderListing, type PageStep } from "../../community/page/index.ts";
import { appendLoot, listOf } from "./loot_lists.ts";

const els = elementGroup({
  afkCommunity: "details",
  afkCommunityForm: "form",
  afkCommunitySearch: "input",
  afkCommunitySearchBtn: "button",
  afkCommunityFolder: "select",
  afkCommunityPrevious: "button",
  afkCommunityNext: "button",
  afkCommunityNote: "p",
});

const CHOOSE = "Choose a folder";
const ADDED = { pool: "the loot pool", guaranteed: "guaranteed items" };

const listing = createFolderListing();
let isBusy = false;

const addButtons = () => els.afkCommunity.querySelectorAll<HTMLButtonElement>("[data-afk-community]");

function drawButtons(): void {
  els.afkCommunitySearchBtn.disabled = isBusy;
  els.afkCommunityPrevious.disabled = isBusy || !listing.hasPrevious();
  els.afkCommunityNext.disabled = isBusy || !listing.hasNext();
  for (const button of addButtons()) button.disabled = isBusy || !els.afkCommunityFolder.value;
}

/** One thing after the other; whatever goes wrong is said in the same line. */
async function run(work: () => Promise<Told>): Promise<void> {
  if (isBusy) return;
  isBusy = true;
  drawButtons();
  const answer = answerIn(els.afkCommunityNote);
  answer.tell({ text: "Asking the library…", isOpen: true });
  answer.tell(await work().catch((error): Told => ({ text: messageOf(error), kind: "bad" })));
  isBusy = false;
  drawButtons();
}

const list = (step: PageStep) =>
  run(async () => {
    const folders = await listing.list(step, getValue(els.afkCommunitySearch));
    const rows = folders.map(({ id, title, creator, item_count }) => {
      const by = creator ? ` — ${creator}` : "";
      const items = item_count === undefined ? "" : ` · ${countedItems(item_count)}`;
      return { value: id, text: `${title}${by}${items}`, isOurs: items !== "" };
    });
    setRows(els.afkCommunityFolder, [{ value: "", text: CHOOSE }, ...rows]);
    els.afkCommunityFolder.value = "";
    const told = "Choose a folder, then add it to the loot pool or guaranteed items.";
    return { text: rows.length ? told : "No folders found." };
  });

const add = ({ dataset }: HTMLElement) =>
  run(async () => {
    const into = listOf(dataset.afkCommunity);
    const { folder, status } = await askLibrary("get", { id: els.afkCommunityFolder.value });
    if (status !== "approved") throw new Error("Only approved community folders can be added.");
    const codes = folder.items.map(({ serial }) => serial);
    const told = await appendLoot(codes, into);
    if (!told.ok) return told;
    const text = `Added ${grouped(codes.length)} item code(s) from “${folder.title}” to ${ADDED[into]}.`;
    return { text, kind: "ok" };
  });

export function wireCommunityPicker(): void {
  els.afkCommunity.addEventListener("toggle", () => {
    if (els.afkCommunity.open && els.afkCommunityFolder.length < 2) void list("start");
  });
  els.afkCommunityForm.addEventListener("submit", () => void list("start"));
  onClick("#afkCommunityPrevious", () => list("previous"));
  onClick("#afkCommunityNext", () => list("next"));
  onClick("[data-afk-community]", once(add));
  els.afkCommunityFolder.addEventListener("change", drawButtons);
}
