import { randomBytes } from "node:crypto";
import { join } from "node:path";
import type { SecureStrings } from "../../../../desktop/system/secure_strings.ts";
import { readWhole, removeFile } from "../../../../host/files/held_files.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { noneIfMissing } from "../../../../shared/errors.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import { sha256 } from "../../../../shared/sha256.ts";

/** What this computer and one phone share. Each secret is 64 hexadecimal digits. */
export interface RemotePairing {
  /** Proves to the relay that the room is ours. No one else ever gets it. */
  owner: string;
  /** The name under which the relay brings the phone and this computer together. */
  room: string;
  /** Lets the phone into the room. The relay knows its digest alone. */
  phone: string;
  /** Seals all that passes through the relay, which never gets it. */
  key: string;
  /** The phone has come with it, or may have: older versions did not note that. */
  hasPhone: boolean;
}

/** Keeps the pairing from one start to the next. */
export interface PairingStore {
  load(): Promise<RemotePairing | undefined>;
  save(pairing: RemotePairing): Promise<void>;
  remove(): Promise<void>;
}

const secret = (): string => randomBytes(32).toString("hex");

export async function makePairing(): Promise<RemotePairing> {
  const owner = secret();
  return { owner, room: await sha256(owner), phone: secret(), key: secret(), hasPhone: false };
}

async function parsePairing(text: string): Promise<RemotePairing | undefined> {
  const { owner, room, phone, key, hasPhone } = recordOf<RemotePairing>(JSON.parse(text));
  const isSecret = (value: unknown) => typeof value === "string" && /^[0-9a-f]{64}$/.test(value);
  const isValid = [owner, room, phone, key].every(isSecret) && room === (await sha256(String(owner)));
  return isValid ? ({ owner, room, phone, key, hasPhone: hasPhone !== false } as RemotePairing) : undefined;
}

/** It may be damaged, or sealed with a key of another keyring: each of a user's desktops may have its own. */
export class PairingUnreadable extends Error {
  override message = "Saved pairing is invalid. Disable remote access, then enable it to pair again.";
}

const LOCKED = "Windows credential encryption unavailable";

export function pairingStore(profile: string, secureStrings: SecureStrings): PairingStore {
  const path = join(profile, "remote-afk.enc");

  return {
    async load() {
      const sealed = await readWhole(path).catch(noneIfMissing);
      if (!sealed) return undefined;
      // It may be all right, and only the key to it out of reach for now.
      if (!(await secureStrings.isAvailable())) throw new Error(LOCKED);
      const pairing = await secureStrings
        .unseal(sealed)
        .then(parsePairing)
        .catch(() => undefined);
      if (!pairing) throw new PairingUnreadable();
      return pairing;
    },
    async save(pairing) {
      if (!(await secureStrings.isAvailable())) throw new Error(LOCKED);
      const sealed = await secureStrings.seal(JSON.stringify(pairing));
      await writeFileWhole(path, sealed, { mode: 0o600 });
    },
    remove: () => removeFile(path),
  };
}
