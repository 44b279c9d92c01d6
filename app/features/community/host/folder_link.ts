import { textOf } from "../../../shared/loose_values.ts";
import { ID } from "../shared/community_folder_contract.ts";

/** The id of a folder that is given by it, or by the link that players share. */
export function folderIdIn(value: unknown, origin: string): string {
  const text = textOf(value);
  if (ID.test(text)) return text;
  if (!URL.canParse(text)) throw new Error("Paste a community folder link or ID.");
  const link = new URL(text);
  if (link.origin !== origin) throw new Error("This is not an ZORV community folder link.");
  const [, id = ""] = /^\/(?:share|folders)\/([\da-f-]+)$/i.exec(link.pathname) ?? [];
  if (!ID.test(id)) throw new Error("Invalid folder link.");
  return id;
}
