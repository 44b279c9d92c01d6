import { messageOf } from "../../../shared/errors.ts";
import { withAssetAddresses } from "../shared/card_assets.ts";
import { gameMarkup } from "./game_markup.ts";
import { evaluate, type Scope, shownText } from "./template_expression.ts";

/** The elements whose content comes from the model. */
export const FILLED = "[data-bind-value], [data-bind-markup]";

type Read = (expression: string) => unknown;

const splitOnce = (text: string, mark: string): [before: string, after: string] => {
  const at = text.indexOf(mark);
  return at < 0 ? [text.trim(), ""] : [text.slice(0, at).trim(), text.slice(at + mark.length)];
};

/** Takes only what is fetched: neither files nor data. */
export function showPicture(element: HTMLElement, picture: unknown): void {
  const address = withAssetAddresses(shownText(picture));
  if (/^https?:\/\//i.test(address)) element.style.backgroundImage = `url(${JSON.stringify(address)})`;
}

type Binding = (element: HTMLElement, written: string, read: Read) => void;

const BINDINGS = new Map(
  Object.entries<Binding>({
    "data-bind-value"(element, written, read) {
      element.textContent = shownText(read(written));
    },
    "data-bind-markup"(element, written, read) {
      element.innerHTML = gameMarkup(read(written));
    },
    "data-bind-class"(element, written, read) {
      element.classList.add(...(shownText(read(written) || "").match(/\S+/g) ?? []));
    },
    "data-bind-class-toggle"(element, written, read) {
      for (const pair of written.split(";")) {
        const [name, condition] = splitOnce(pair, ":");
        if (name) element.classList.toggle(name, Boolean(read(condition)));
      }
    },
    "data-bind-style-background-image-url"(element, written, read) {
      showPicture(element, read(written));
      const name = read("{{entry.name}}");
      if (name) element.title = shownText(name);
    },
    "data-bind-oak-rarity"(element, written, read) {
      element.setAttribute("oak-rarity", shownText(read(written) || ""));
    },
  }),
);

const parsed = new Map<string, HTMLElement>();

/** The template's elements, without the styles and scripts that the document has already. */
function elementsOf(template: string): HTMLElement {
  let body = parsed.get(template);
  if (!body) {
    body = new DOMParser().parseFromString(template, "text/html").body;
    for (const element of body.querySelectorAll("script, link")) element.remove();
    parsed.set(template, body);
  }
  return body;
}

/** A copy of the template with the scope's values in it. An expression that fails is reported, and has no value. */
export function drawTemplate(
  template: string,
  scope: Scope,
  report: (problem: string) => void,
): DocumentFragment {
  const readIn =
    (scope: Scope): Read =>
    (expression) => {
      try {
        return evaluate(expression, scope);
      } catch (error) {
        report(`${expression}: ${messageOf(error)}`);
        return undefined;
      }
    };

  /** Of "index, entry: {{list}}": one scope for each entry. */
  const scopesOf = (loop: string, scope: Scope): Scope[] => {
    const [written, list] = splitOnce(loop, ":");
    const names = written.split(",").map((name) => name.trim());
    const entryName = names.pop() ?? "";
    const [indexName] = names;
    const entries = readIn(scope)(list) || [];
    if (!Array.isArray(entries)) throw new TypeError(`${list.trim()} is no list.`);
    return entries.map((entry, index) => ({
      ...scope,
      ...(indexName && { [indexName]: index }),
      [entryName]: entry,
    }));
  };

  const draw = (source: Node, scope: Scope, into: Node): void => {
    const loop = source instanceof HTMLElement && source.getAttribute("data-bind-for");
    if (loop) for (const inner of scopesOf(loop, scope)) drawOnce(source, inner, into);
    else drawOnce(source, scope, into);
  };

  const drawOnce = (source: Node, scope: Scope, into: Node): void => {
    // Drawings and comments have no bindings, and come whole.
    const copy = document.importNode(source, !(source instanceof HTMLElement));
    if (copy instanceof HTMLElement) {
      const read = readIn(scope);
      const condition = copy.getAttribute("data-bind-if");
      if (condition && !read(condition)) return;
      copy.removeAttribute("data-bind-for");
      for (const { name, value } of [...copy.attributes]) BINDINGS.get(name)?.(copy, value, read);
      if (!copy.matches(FILLED)) drawChildren(source, scope, copy);
    }
    into.appendChild(copy);
  };

  const drawChildren = (source: Node, scope: Scope, into: Node): void => {
    for (const child of source.childNodes) draw(child, scope, into);
  };

  const card = new DocumentFragment();
  drawChildren(elementsOf(template), scope, card);
  return card;
}
