import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { SecureStrings } from "../../../desktop/system/secure_strings.ts";
import { onceFree, removeFile } from "../../../host/files/held_files.ts";
import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { recordOf, textOf } from "../../../shared/loose_values.ts";

/** What the phone's gateway lets us do with the code that it asks of every phone. */
interface PairingGateway {
  pairingCode(): string;
  setPairingCode(code: string): string;
  rotatePairingCode(): string;
}

interface PairingCodeFile {
  /** Sealed, in base64. Older versions wrote the code itself. */
  pairingCode: string;
  updated_at: string;
}

const isCode = (text: string): boolean => /^\d{6}$/.test(text);

/** Keeps the pairing code from one start to the next, so that a phone pairs once. */
export function createPairingCode(profile: string, secureStrings: SecureStrings, gateway: PairingGateway) {
  const path = join(profile, "mobile_gateway_pairing.json");

  async function readCode(): Promise<string> {
    try {
      const file: PairingCodeFile = JSON.parse(await onceFree(path, () => readFile(path, "utf8")));
      return textOf(recordOf(file).pairingCode);
    } catch {
      return "";
    }
  }

  async function load(): Promise<string> {
    const before = gateway.pairingCode();
    let code = await readCode();
    if (!isCode(code)) {
      if (!(await secureStrings.isAvailable())) return gateway.pairingCode();
      code = await secureStrings.unseal(Buffer.from(code, "base64")).catch(() => "");
    }
    // While the system asked for the keyring's password, the user may have asked for a new code.
    if (gateway.pairingCode() !== before) return gateway.pairingCode();
    if (isCode(code)) return gateway.setPairingCode(code);
    gateway.rotatePairingCode();
    return save();
  }

  async function save(): Promise<string> {
    const code = gateway.pairingCode();
    if (await secureStrings.isAvailable()) {
      const file: PairingCodeFile = {
        pairingCode: (await secureStrings.seal(code)).toString("base64"),
        updated_at: new Date().toISOString(),
      };
      await writeFileWhole(path, JSON.stringify(file, null, 2), { mode: 0o600 });
    } else {
      // The next load would put the code in force again that this one replaces.
      await removeFile(path);
    }
    return code;
  }

  return {
    /** Puts the stored code in force, or a new one where there is none; returns it. */
    loadMobilePairingCode: () => queueSettingsWrite(path, load),
    /** Stores the code in force; returns it. */
    saveMobilePairingCode: () => queueSettingsWrite(path, save),
  };
}
