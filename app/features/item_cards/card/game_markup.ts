/**
 * The game's texts colour a stretch with "[fire]…[/fire]" and place an icon with "[fire_icon]".
 * A blank behind such a stretch goes into it, so that no line breaks there.
 */

const ICONS = new Set(
  `steam switch epic psn xboxlive shift cash gold_key eridium corrosive_icon cryo_icon fire_icon incendiary_icon
  kinetic_icon radiation_icon shock_icon electric_icon elemental_icon siren_icon gravitar_icon exo_icon paladin_icon
  recent_party_leader_icon maliwan_icon atlas_icon jakobs_icon cov_icon daedalus_icon hyperion_icon order_icon
  borg_icon tediore_icon torgue_icon vladof_icon cs_avail_icon cs_unav_icon dlc_warning warning wfll_icon frtn_icon
  roll_icon func_icon exe_icon symb_icon fasttravel_icon sdu_icon`.split(/\s+/),
);

/** Each with the attributes that tell the prompt what to show. */
const PROMPTS = new Map([
  ["glyph", (name: string) => `action="${name}" submap=""`],
  ["glyph_special", (name: string) => `action="${name}" submap=""`],
  ["key", (name: string) => `key="${name}" submap="" force_keyboard="true"`],
  ["gamepad_key", (name: string) => `key="${name}" submap="" force_gamepad="true"`],
]);

const SPACE = "&nbsp;";
const NEW_LINE = '</p><p cohinline class="markup_newline markup_content">';

/** What follows stays close by itself, or an outer stretch has the space already. */
const STAYS_CLOSE = /^(?:(?:&nbsp;)?<\/span>|-(?! )|\))/;

const escaped = (text: string, characters: RegExp): string =>
  text.replace(characters, (character) => `&#${character.charCodeAt(0)};`);

const withoutBlank = (text: string): string => (text.startsWith(" ") ? text.slice(1) : text);

const stretch = (key: string, content: string): string => `<span class="oak-markup ${key}">${content}</span>`;

function prompt(attributes: string, left: string, right: string): string {
  const glyph = `<gbx-glyph class="Ico_Glyph_Markup" ${attributes}></gbx-glyph>${SPACE}`;
  return left.endsWith(" ")
    ? left.slice(0, -1) + stretch("nowrap", SPACE + glyph) + right
    : left + stretch("nowrap", glyph) + right;
}

/** The text with its stretch from `left` to `right` marked. */
function marked(key: string, payload: string, left: string, right: string): string {
  const staysClose = STAYS_CLOSE.test(right);
  const rest = staysClose ? right : withoutBlank(right);
  const attributes = PROMPTS.get(key)?.(payload);
  if (attributes) return prompt(attributes, left, rest);
  const mark = /^[.,]/.exec(rest)?.[0];
  if (mark) return `${left}${stretch(key, payload)}${mark} ${withoutBlank(rest.slice(1))}`;
  return left + stretch(key, staysClose ? payload : payload + SPACE) + rest;
}

/** Takes HTML, and leaves all of it but its brackets as it is. */
export function resolveMarkup(html: string): string {
  if (!html.includes("[")) return html;
  let text = html;
  let from = 0;
  for (let start = text.indexOf("["); start >= 0; start = text.indexOf("[", from)) {
    const end = text.indexOf("]", start);
    if (end < 0) break;
    const key = text.slice(start + 1, end);
    const left = text.slice(0, start);
    const right = text.slice(end + 1);
    if (key === "newline") {
      text = left + NEW_LINE + right;
    } else if (ICONS.has(key)) {
      text = left + stretch(`img_icon ${key}`, SPACE) + withoutBlank(right);
    } else {
      const closing = `[/${key}]`;
      const close = text.indexOf(closing);
      if (close < 0) {
        from = end + 1;
        continue;
      }
      // Closed before it was opened: nobody knows what was meant.
      if (close <= end) break;
      text = marked(key, text.slice(end + 1, close), left, text.slice(close + closing.length));
    }
  }
  return `<p cohinline class="markup_content">${text}</p>`;
}

const PROMPT = new RegExp(`(?<=\\[(${[...PROMPTS.keys()].join("|")})\\]).*?(?=\\[/\\1\\])`, "gs");

/** No word of the game's texts becomes an element by itself. A mark is one word, and none stands in an attribute. */
export const asText = (value: unknown): string =>
  escaped(String(value ?? ""), /[&<>"']|\[(?!\/?[\w-]+\])/g).replace(PROMPT, (name) =>
    escaped(name, /[[\]]/g),
  );

/** The one way in for the game's texts: their brackets become elements, and all else stays text. */
export const gameMarkup = (value: unknown): string =>
  globalThis.MarkupMgr?.ResolveMarkupText(asText(value)) ?? resolveMarkup(asText(value));
