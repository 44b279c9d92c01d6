import { fileKeyring, type Keyring, systemKeyring } from "../../desktop/system/keyring.ts";
import { PROFILE_NAME } from "./product_identity.ts";

/** The system's keyring. A run from source can be given a file in its place: practice leaves the user's own alone. */
export function chooseKeyring(
  packaged: boolean,
  env: Readonly<Record<string, string | undefined>> = process.env,
): Keyring {
  const file = packaged ? undefined : env.ZORV_KEYRING_FILE;
  return file ? fileKeyring(file) : systemKeyring(PROFILE_NAME);
}
