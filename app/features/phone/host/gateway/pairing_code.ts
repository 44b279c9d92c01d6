import { randomInt, timingSafeEqual } from "node:crypto";
import { join } from "node:path";
import type { SecureStrings } from "../../../../desktop/system/secure_strings.ts";
import { readWholeText, removeFile } from "../../../../host/files/held_files.ts";
import { queueSettingsWrite } from "../../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../../host/files/write_whole.ts";
import { messageOf, noneIfMissing } from "../../../../shared/errors.ts";
import { recordOf, textOf } from "../../../../shared/loose_values.ts";

interface PairingCodeFile {
  /** Sealed, in base64. Older versions wrote the code itself. */
  pairingCode: string;
  updated_at: string;
}

const isCode = (text: string): boolean => /^\d{6}$/.test(text);

const generatePairingCode = (): string => String(randomInt(100_000, 1_000_000));

const DAMAGED =
  "The saved pairing code was damaged, so there is a new one. Scan the QR again with each phone.";
const NOT_KEPT =
  "This PC can't keep the code safely, so it holds until Brassfern is closed. After that, scan the QR again.";
const NOT_DELETED =
  "The old code could not be deleted: it will let phones in again after the next start. Press New Pairing Code again.";

/** The code that lets phones in. It is kept from one start to the next, so that a phone pairs once. */
export function createPairingCode(
  profile: string,
  secureStrings: SecureStrings,
  newCode = generatePairingCode,
) {
  const path = join(profile, "mobile_gateway_pairing.json");
  let code = newCode();
  /** The user has thrown out whoever had another one: none that is stored may come back, whatever keeps it there. */
  let isReplaced = false;
  let notice = "";

  /** Empty where it is damaged; undefined where there is none. Fails where it can't be read: it may be all right. */
  async function readStored(): Promise<string | undefined> {
    const text = await readWholeText(path).catch(noneIfMissing);
    try {
      return text === undefined ? undefined : textOf(recordOf<PairingCodeFile>(JSON.parse(text)).pairingCode);
    } catch {
      return "";
    }
  }

  async function load(): Promise<void> {
    if (isReplaced) {
      if (notice) await replaceStored();
      return;
    }
    let stored: string | undefined;
    try {
      stored = await readStored();
    } catch {
      // It may come back, as one that the keyring keeps: phones get in meanwhile with the code in force.
      notice = NOT_KEPT;
      return;
    }
    let found = stored ?? "";
    if (!isCode(found)) {
      // What is sealed may be opened another time.
      if (!(await secureStrings.isAvailable())) {
        notice = NOT_KEPT;
        return;
      }
      found = await secureStrings.unseal(Buffer.from(found, "base64")).catch(() => "");
    }
    // While the system asked for the keyring's password, the user may have asked for a new code.
    if (isReplaced) return;
    if (isCode(found)) {
      code = found;
      if (notice === NOT_KEPT) notice = "";
      return;
    }
    await seal();
    notice = stored === undefined ? "" : DAMAGED;
  }

  async function seal(): Promise<void> {
    const file: PairingCodeFile = {
      pairingCode: (await secureStrings.seal(code)).toString("base64"),
      updated_at: new Date().toISOString(),
    };
    await writeFileWhole(path, JSON.stringify(file, null, 2), { mode: 0o600 });
  }

  async function replaceStored(): Promise<void> {
    notice = "";
    // The next start must not put the old code in force again, and the keyring may ask for a password that nobody types.
    const deletion = await removeFile(path).then(
      () => "",
      (error) => `${NOT_DELETED} (${messageOf(error)})`,
    );
    await seal().catch(() => {
      notice = deletion || NOT_KEPT;
    });
  }

  return {
    current: (): string => code,
    /** What the user has to know of the code; empty while all is well. */
    notice: (): string => notice,
    /** Takes as long for a code that is nearly right as for any other. */
    matches: (given: string): boolean =>
      given.length === code.length && timingSafeEqual(Buffer.from(given, "latin1"), Buffer.from(code)),
    /** Puts the stored code in force; where there is none, the one in force is stored. */
    load: () => queueSettingsWrite(path, load),
    /** The old code lets nobody in from now on. */
    replace(): Promise<void> {
      code = newCode();
      isReplaced = true;
      return queueSettingsWrite(path, replaceStored);
    },
  };
}

export type PairingCode = ReturnType<typeof createPairingCode>;
