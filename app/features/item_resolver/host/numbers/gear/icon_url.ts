import { textOf } from "../../../../../shared/loose_values.ts";

const PICTURE = /'\/Game\/((?:DLC\/([^/']+)\/)?(uiresources\/[^']*))'/i;

/** Where the card finds a picture that the game's data names; empty for what is no picture of its interface. */
export function iconUrl(asset: unknown): string {
  const [, , pack, path = ""] = PICTURE.exec(textOf(asset)) ?? [];
  // Behind the point stands the object's name.
  const [file] = path.split(".");
  return file ? `${pack?.toLowerCase() ?? "coui"}://${file}.png` : "";
}
