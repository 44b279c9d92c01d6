/** Pictures of the cards of some invented items, each with all of its parts. */

import { existsSync, readFileSync } from "node:fs";

/** Named after the item's type. */
export const pictureFile = (type: number | string): string => `practice/services/pictures/${type}.jpg`;

/** For sites that have them at any place, under the same names. */
export function pictureAt(path: string): Buffer | undefined {
  const [, type = ""] = /\/(\d+)\.jpg$/.exec(path) ?? [];
  return existsSync(pictureFile(type)) ? readFileSync(pictureFile(type)) : undefined;
}
