import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import type { Keyring } from "./keyring.ts";

/** Texts that only this user of this machine can read again. Sealed, they may stand in any file. */
export interface SecureStrings {
  /** Whether texts can be sealed now. May ask the user to unlock the keyring. */
  isAvailable(): Promise<boolean>;
  seal(text: string): Promise<Buffer>;
  unseal(sealed: Uint8Array): Promise<string>;
}

const CIPHER = "aes-256-gcm";

/** A sealed text begins with the version, 8 bytes that name its key, 12 start bytes and 16 of the tag. */
const VERSION = 1;
const HEAD_BYTES = 37;

/** The keyring's entry that names the key to seal with. */
const CURRENT = "current";

/** Keyrings take only short secrets, so they keep the keys alone. */
export function createSecureStrings(keyring: Keyring): SecureStrings {
  /** No key ever replaces another: when two processes make one at the same time, neither loses its texts. */
  async function currentKey(): Promise<{ name: string; key: string }> {
    const name = await keyring.read(CURRENT);
    const key = name && (await keyring.read(name));
    if (name && key) return { name, key };

    const made = { name: randomBytes(8).toString("hex"), key: randomBytes(32).toString("base64") };
    await keyring.write(made.name, made.key);
    await keyring.write(CURRENT, made.name);
    return made;
  }

  return {
    isAvailable: () =>
      currentKey().then(
        () => true,
        () => false,
      ),
    async seal(text) {
      const { name, key } = await currentKey();
      const start = randomBytes(12);
      const cipher = createCipheriv(CIPHER, Buffer.from(key, "base64"), start);
      const body = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
      return Buffer.concat([Buffer.of(VERSION), Buffer.from(name, "hex"), start, cipher.getAuthTag(), body]);
    },
    async unseal(sealed) {
      const bytes = Buffer.from(sealed);
      if (bytes[0] !== VERSION || bytes.length < HEAD_BYTES) throw new Error("This is no sealed text.");
      const key = await keyring.read(bytes.toString("hex", 1, 9));
      if (!key) throw new Error("The system's keyring has no key for this sealed text.");
      try {
        const decipher = createDecipheriv(CIPHER, Buffer.from(key, "base64"), bytes.subarray(9, 21));
        decipher.setAuthTag(bytes.subarray(21, HEAD_BYTES));
        return Buffer.concat([decipher.update(bytes.subarray(HEAD_BYTES)), decipher.final()]).toString();
      } catch {
        throw new Error("The sealed text is damaged.");
      }
    },
  };
}
