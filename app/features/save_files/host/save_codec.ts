/**
 * Opens and makes encrypted saves. Both take their time with large ones, so they belong into a thread of their own:
 * see `runInThread`.
 */

import { askGameCodec, hasGameCodec } from "./game_codec.ts";
import { sealedSave } from "./sealed_save.ts";

interface SaveFormat {
  recognizes(save: Uint8Array): boolean;
  encrypt(text: string, account: string): Uint8Array | Promise<Uint8Array>;
  /** Fails with what the player can do about it. */
  decrypt(save: Uint8Array, account: string): Uint8Array | Promise<Uint8Array>;
}

/** Whatever is in no form of ours is left to the codec. */
const gameSave: SaveFormat = {
  recognizes: hasGameCodec,

  async encrypt(yaml_content, steamid) {
    return Buffer.from(await askGameCodec({ command: "encrypt", steamid, yaml_content }), "base64");
  },

  async decrypt(save, steamid) {
    const sav_data = Buffer.from(save).toString("base64");
    return Buffer.from(await askGameCodec({ command: "decrypt", steamid, sav_data }));
  },
};

const formats: readonly SaveFormat[] = [sealedSave, gameSave];

const formatOf = (save: Uint8Array) => formats.find(({ recognizes }) => recognizes(save));

/** Why a save can't be opened by any account; empty when one may. */
export const saveProblem = (save: Uint8Array): string =>
  formatOf(save) ? "" : "This build can't open the game's encrypted saves. Saves as text (.yaml) work.";

/** The save's text, as YAML in UTF-8. */
export async function openSave(save: Uint8Array, account: string): Promise<Uint8Array> {
  const format = formatOf(save);
  if (!format) throw new Error(saveProblem(save));
  return format.decrypt(save, account);
}

/** In the form of `like`; without one it is the game's, if we can. */
export async function makeSave(text: string, account: string, like?: Uint8Array): Promise<Uint8Array> {
  const format = formatOf(like ?? new Uint8Array()) ?? sealedSave;
  return format.encrypt(text, account);
}
