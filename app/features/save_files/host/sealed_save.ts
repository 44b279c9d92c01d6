/**
 * A form of our own for saves: packed, and sealed for the account that they belong to.
 *
 *     magic and version | SHA-256 of all that follows | nonce | tag | the deflated text under AES-256-GCM
 *
 * The checksum is there to tell a damaged file from a wrong account: the tag fails for both.
 */

import { createCipheriv, createDecipheriv, createHash, hkdfSync, randomBytes } from "node:crypto";
import { deflateRawSync, inflateRawSync } from "node:zlib";
import { codeOf } from "../../../shared/errors.ts";
import { SAVE_MAX_BYTES } from "./read_save_file.ts";

const CIPHER = "aes-256-gcm";
const START = Buffer.from("BRASSAVE\x01", "latin1");
const CHECKSUM_SIZE = 32;
const NONCE_SIZE = 12;
const TAG_SIZE = 16;

const checksumOf = (bytes: Uint8Array): Buffer => createHash("sha256").update(bytes).digest();

/** Account ids are no secret: like the game's own saves, these are only bound to one. */
const keyOf = (account: string): Uint8Array =>
  new Uint8Array(hkdfSync("sha256", account.toLowerCase(), START, "save", 32));

export const sealedSave = {
  recognizes: (save: Uint8Array): boolean => START.equals(save.subarray(0, START.length)),

  encrypt(text: string, account: string): Uint8Array {
    const nonce = randomBytes(NONCE_SIZE);
    const cipher = createCipheriv(CIPHER, keyOf(account), nonce);
    const sealed = [cipher.update(deflateRawSync(text)), cipher.final()];
    const content = Buffer.concat([nonce, cipher.getAuthTag(), ...sealed]);
    return Buffer.concat([START, checksumOf(content), content]);
  },

  /** Fails with what the player can do about it. */
  decrypt(save: Uint8Array, account: string): Uint8Array {
    const content = save.subarray(START.length + CHECKSUM_SIZE);
    if (!checksumOf(content).equals(save.subarray(START.length, START.length + CHECKSUM_SIZE))) {
      throw new Error("Could not decode this save. The file is damaged: choose another copy of it.");
    }
    const sealed = content.subarray(NONCE_SIZE + TAG_SIZE);
    const decipher = createDecipheriv(CIPHER, keyOf(account), content.subarray(0, NONCE_SIZE));
    decipher.setAuthTag(content.subarray(NONCE_SIZE, NONCE_SIZE + TAG_SIZE));
    let packed: Buffer;
    try {
      packed = Buffer.concat([decipher.update(sealed), decipher.final()]);
    } catch {
      throw new Error("Could not decode this save. Check its account ID.");
    }
    try {
      return inflateRawSync(packed, { maxOutputLength: SAVE_MAX_BYTES });
    } catch (error) {
      throw codeOf(error) === "ERR_BUFFER_TOO_LARGE" ? new Error("Decoded save exceeds 48 MB.") : error;
    }
  },
};

/** For whoever knows that a save is one of ours. */
export const { encrypt: encryptSave, decrypt: decryptSave } = sealedSave;
