/** How an English text of the page is said in another language. */

import { fill, findKey, findTemplate, type Locale, locales, ZorvLanguageCatalog } from "./catalog.ts";

/** Texts that hold others of the catalog, and counters. "{0}" would be the whole text. */
const formats: readonly { pattern: RegExp; texts: readonly string[] }[] = [
  {
    pattern: /^(\d[\d,.]*) selected$/,
    texts: [
      "{1} selected",
      "{1} seleccionados",
      "{1} sélectionnés",
      "{1} selecionados",
      "{1} ausgewählt",
      "{1} geselecteerd",
    ],
  },
  {
    pattern: /^(\d+) \/ (\d+) selected$/,
    texts: [
      "{1} / {2} selected",
      "{1} / {2} seleccionados",
      "{1} / {2} sélectionnés",
      "{1} / {2} selecionados",
      "{1} / {2} ausgewählt",
      "{1} / {2} geselecteerd",
    ],
  },
  {
    pattern: /^(\d+) shown \/ (\d+) saved \/ (\d+) selected$/,
    texts: [
      "{1} shown / {2} saved / {3} selected",
      "{1} mostrados / {2} guardados / {3} seleccionados",
      "{1} affichés / {2} enregistrés / {3} sélectionnés",
      "{1} exibidos / {2} salvos / {3} selecionados",
      "{1} angezeigt / {2} gespeichert / {3} ausgewählt",
      "{1} getoond / {2} opgeslagen / {3} geselecteerd",
    ],
  },
  {
    pattern: /^(\d[\d,.]*) item\(s\) selected · (Community library|My saved items)$/,
    texts: [
      "{1} item(s) selected · {2}",
      "{1} objetos seleccionados · {2}",
      "{1} objets sélectionnés · {2}",
      "{1} itens selecionados · {2}",
      "{1} Gegenstände ausgewählt · {2}",
      "{1} voorwerpen geselecteerd · {2}",
    ],
  },
  {
    pattern: /^Page (\d+) \/ (\d+)$/,
    texts: [
      "Page {1} / {2}",
      "Página {1} / {2}",
      "Page {1} / {2}",
      "Página {1} / {2}",
      "Seite {1} / {2}",
      "Pagina {1} / {2}",
    ],
  },
  {
    pattern: /^Delivery failed: (.+)$/,
    texts: [
      "Delivery failed: {1}",
      "Entrega fallida: {1}",
      "Échec de la livraison\u00a0: {1}",
      "A entrega falhou: {1}",
      "Lieferung fehlgeschlagen: {1}",
      "Levering mislukt: {1}",
    ],
  },
  {
    pattern: /^Deliver (.+) from (.+) to (.+)\?$/,
    texts: [
      "Deliver {1} from {2} to {3}?",
      "¿Entregar {1} de {2} a {3}?",
      "Livrer {1} de {2} à {3}\u00a0?",
      "Entregar {1} de {2} para {3}?",
      "{1} aus {2} an {3} liefern?",
      "{1} uit {2} leveren aan {3}?",
    ],
  },
  {
    pattern: /^Deliver (.+) to (.+) at level (\d+)\?$/,
    texts: [
      "Deliver {1} to {2} at level {3}?",
      "¿Entregar {1} a {2} con nivel {3}?",
      "Livrer {1} à {2} au niveau {3}\u00a0?",
      "Entregar {1} para {2} no nível {3}?",
      "{1} auf Level {3} an {2} liefern?",
      "{1} op level {3} leveren aan {2}?",
    ],
  },
  {
    pattern: /^Deliver (.+) to (.+)\?$/,
    texts: [
      "Deliver {1} to {2}?",
      "¿Entregar {1} a {2}?",
      "Livrer {1} à {2}\u00a0?",
      "Entregar {1} para {2}?",
      "{1} an {2} liefern?",
      "{1} leveren aan {2}?",
    ],
  },
  {
    pattern: /^Save failed: (.+) Your pasted codes are still in the box\.$/,
    texts: [
      "Save failed: {1} Your pasted codes are still in the box.",
      "No se ha guardado: {1} Los códigos siguen en el recuadro.",
      "Échec de l’enregistrement\u00a0: {1} Tes codes sont toujours dans la zone.",
      "Não foi salvo: {1} Os códigos continuam na caixa.",
      "Nicht gespeichert: {1} Deine Codes stehen noch im Feld.",
      "Niet opgeslagen: {1} Je codes staan nog in het vak.",
    ],
  },
  {
    pattern: /^Deletion was not saved: (.+)$/,
    texts: [
      "Deletion was not saved: {1}",
      "No se ha borrado: {1}",
      "Rien n’a été supprimé\u00a0: {1}",
      "Nada foi excluído: {1}",
      "Nichts wurde gelöscht: {1}",
      "Er is niets verwijderd: {1}",
    ],
  },
  {
    pattern: /^Enable ([^.]+)$/,
    texts: [
      "Enable {1}",
      "Activar «{1}»",
      "Activer «\u00a0{1}\u00a0»",
      "Ativar “{1}”",
      "„{1}“ einschalten",
      "‘{1}’ inschakelen",
    ],
  },
  {
    pattern: /^Disable ([^.]+)$/,
    texts: [
      "Disable {1}",
      "Desactivar «{1}»",
      "Désactiver «\u00a0{1}\u00a0»",
      "Desativar “{1}”",
      "„{1}“ ausschalten",
      "‘{1}’ uitschakelen",
    ],
  },
];

export const holdsItemCode = (text: string): boolean => /@U[A-Za-z0-9$!%&/)]{6}/.test(text);

/**
 * A status line joins several texts: "Players: 3 | Waiting: 0". The catalog keeps those after the first with their "|",
 * which tells them from the players, who may be called like a button: "1 | Close".
 */
export function partsOf(text: string): string[] {
  const parts: string[] = [];
  for (const piece of text.split(/ (?=\| )/)) {
    if (parts.length === 0 || findKey(piece)) parts.push(piece);
    else parts.push(`${parts.pop()} ${piece}`);
  }
  return parts;
}

/** Takes a text of one line, and gives it back when there is no translation. */
export function translated(text: string, language: Locale): string {
  if (language === "en" || holdsItemCode(text)) return text;
  return partsOf(text)
    .map((part) => translatedPart(part, language))
    .join(" ");
}

function translatedPart(text: string, language: Exclude<Locale, "en">): string {
  const lookup = (key: string): string => ZorvLanguageCatalog[key]?.[language] || key;
  if (Object.hasOwn(ZorvLanguageCatalog, text)) return lookup(text);

  for (const { pattern, texts } of formats) {
    const parts = pattern.exec(text)?.map((part) => (part === text ? part : translatedPart(part, language)));
    if (parts) return fill(texts[locales.indexOf(language)] ?? texts[0] ?? text, parts);
  }

  const template = findTemplate(text);
  if (!template) return text;
  // Among the names of players, one's own character has a word of the page's.
  const names = (gap: string) => gap.split(", ").map((name) => (name === "Me" ? lookup(name) : name));
  return fill(
    lookup(template.key),
    template.filled.map((gap) => names(gap).join(", ")),
  );
}
