import { html, type TemplateResult } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { choice } from "../choice.ts";
import { giveControls } from "../give_items.ts";
import { factsOf, itemOf, nameOf } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL, levelField } from "../level_field.ts";
import { listForNew } from "../save/item_edits.ts";
import { drawLine, enter, tell } from "../status_line.ts";
import {
  backToLast,
  buildFrom,
  buildState,
  changeParts,
  codesOfBuilt,
  putIntoSave,
  setLevel,
  startNew,
} from "./builder.ts";
import { drawParts } from "./parts_view.ts";

const { line } = buildState;

export const drawBuild = (): TemplateResult => html`<main>
  <div class="work">
    <section class="panel building">
      <div class="fields">
        <label class="field wide">Kind of item
          ${choice({
            options: buildState.kinds.map(({ id, manufacturer, character_class, type, category }) => ({
              value: id,
              text: `${manufacturer || character_class} ${type}`,
              group: category,
            })),
            chosen: buildState.kind,
            idle: "Choose what to build",
            choose: startNew,
            takeBack: backToLast,
          })}
        </label>
        ${
          buildState.item &&
          keyed(
            buildState.begun,
            levelField({
              label: "Level",
              level: itemOf(buildState.code)?.level ?? 1,
              highest: HIGHEST_ITEM_LEVEL,
              change: setLevel,
            }),
          )
        }
      </div>
      ${
        buildState.item &&
        drawParts({
          parts: buildState.item.parts,
          known: buildState.parts,
          change: changeParts,
        })
      }
    </section>
    ${drawResult()}
  </div>
</main>`;

function drawResult() {
  const { code } = buildState;
  const item = itemOf(code);
  const hasSave = listForNew() >= 0;
  const read = async ({ target }: Event) => {
    const field = target as HTMLInputElement;
    const source = field.value.trim();
    // Without another item, the player may still fetch what this one lacks.
    if (source !== buildState.code && !(await buildFrom(source))) field.value = buildState.code || source;
  };
  /** Whoever pastes a code has no reason to leave the field before he sees its item, or has completed one that is cut off. */
  const readPasted = ({ inputType, target }: InputEvent) => {
    const source = (target as HTMLInputElement).value.trim();
    if (inputType === "insertFromPaste") void buildFrom(source);
    // The browser tells of no change when the text ends as it began.
    else if (source === buildState.code) void enter(line, async () => tell(line, ""));
  };
  return html`
    <aside class="panel one result" data-rarity=${item?.rarity.toLowerCase() ?? ""}>
      ${code ? html`<div class="card-place"></div>` : ""}
      <div class="stack">
        ${item ? html`<div><h2 class="item-name">${nameOf(item)}</h2><p class="item-name quiet">${factsOf(item)}</p></div>` : ""}
        <label class="field">Item code
          <input class="code" spellcheck="false" autocomplete="off"
            placeholder="Paste a code to change its parts" .value=${code}
            @input=${readPasted} @change=${read}>
        </label>
        ${hasSave ? html`<button class="primary" ?disabled=${line.isBusy} @click=${putIntoSave}>Add to the save</button>` : ""}
        ${giveControls(codesOfBuilt, line, 1, !hasSave)}
        ${drawLine(line)}
      </div>
    </aside>`;
}
