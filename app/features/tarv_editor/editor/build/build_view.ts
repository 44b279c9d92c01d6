import { html, type TemplateResult } from "lit-html";
import { keyed } from "lit-html/directives/keyed.js";
import { choice } from "../choice.ts";
import { giveControls } from "../give_items.ts";
import { factsOf, itemOf, nameOf } from "../known_items.ts";
import { HIGHEST_ITEM_LEVEL, levelField } from "../level_field.ts";
import { isInSave, listForNew } from "../save/item_edits.ts";
import { drawLine } from "../status_line.ts";
import { buildFrom, buildState, changeItem, putIntoSave, startNew } from "./builder.ts";
import { atLevel, type BuiltItem, kindOfItem } from "./parts.ts";

const { line } = buildState;

export const drawBuild = (): TemplateResult => html`<main>
  <section class="panel">
    <div class="fields">
      <label class="field wide">Kind of item
        ${choice({
          options: buildState.kinds.map(({ id, manufacturer, character_class, type, category }) => ({
            value: id,
            text: `${manufacturer || character_class} ${type}`,
            group: category,
          })),
          chosen: buildState.item && kindOfItem(buildState.item),
          idle: "Choose what to build",
          choose: startNew,
        })}
      </label>
      ${
        buildState.item &&
        keyed(
          buildState.origin,
          levelField({
            label: "Level",
            level: itemOf(buildState.code)?.level ?? 1,
            highest: HIGHEST_ITEM_LEVEL,
            change: (level) => buildState.item && changeItem(atLevel(buildState.item, level)),
          }),
        )
      }
    </div>
    ${buildState.item && drawParts(buildState.item)}
  </section>
  ${drawResult()}
</main>`;

function drawParts({ parts }: BuiltItem) {
  const known = buildState.parts;
  const exchange = (at: number, ...tokens: string[]) =>
    changeItem({ parts: parts.toSpliced(at, 1, ...tokens) });
  const optionOf = ({ token, name }: (typeof known)[number]) => ({ value: token, text: name });
  return html`
    <ul class="parts">
      ${parts.map((token, at) => {
        const part = known.find((other) => other.token === token);
        const group = part?.group ?? "Part";
        return html`<li>
          <label class="part-name">
            <span>${group}</span>
            ${
              part
                ? choice({
                    options: known.filter((other) => other.group === group).map(optionOf),
                    chosen: token,
                    choose: (chosen) => exchange(at, chosen),
                  })
                : html`<code>${token}</code>`
            }
          </label>
          <button class="plain" title="Leave this part out" aria-label="Leave this part out" @click=${() => exchange(at)}>×</button>
          ${part?.text ? html`<p class="part-name quiet">${part.text}</p>` : ""}
        </li>`;
      })}
    </ul>
    <label class="field">Add a part
      ${choice({
        options: known.map((part) => ({ ...optionOf(part), group: part.group })),
        chosen: undefined,
        idle: "Choose a part",
        choose: (token) => changeItem({ parts: [...parts, token] }),
      })}
    </label>`;
}

const builtCodes = (): string[] => [buildState.code].filter(Boolean);

function drawResult() {
  const { code, origin } = buildState;
  const item = itemOf(code);
  const read = async ({ target }: Event) => {
    const field = target as HTMLInputElement;
    if (!(await buildFrom(field.value.trim()))) field.value = buildState.code;
  };
  return html`
    <section class="panel result" data-rarity=${item?.rarity.toLowerCase() ?? ""}>
      <div class="row">
        ${item ? html`<h2 class="item-name">${nameOf(item)}</h2><span class="item-name quiet">${factsOf(item)}</span>` : ""}
      </div>
      <label class="field">Item code
        <input class="code" spellcheck="false" autocomplete="off"
          placeholder="Paste a code to change its parts" .value=${code} @change=${read}>
      </label>
      <div class="fields">
        ${
          listForNew() < 0 && !isInSave(origin)
            ? ""
            : html`<button class="primary" @click=${putIntoSave}>
                ${isInSave(origin) ? "Put it back into the save" : "Add to the save"}
              </button>`
        }
        ${giveControls(builtCodes, line, listForNew() < 0)}
      </div>
      ${drawLine(line)}
    </section>`;
}
