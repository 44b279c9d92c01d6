import tls, { type SecureContextOptions } from "node:tls";
import { codeOf } from "../../shared/errors.ts";
import { askPowershell, POWERSHELL_REPLY } from "./commands.ts";
import { type Machine, thisMachine } from "./machine.ts";

const UNKNOWN_SIGNER = /^(SELF_SIGNED_CERT_IN_CHAIN|UNABLE_TO_(GET_ISSUER_CERT|VERIFY_LEAF_SIGNATURE).*)$/;

let trusting: Promise<void> | undefined;

/**
 * Asks a web service once more, if only Windows knows who vouches for it. Virus scanners that read encrypted connections
 * answer in the place of every service. Windows and its browsers trust them, but Node.js has a list of its own.
 */
export async function trustingAsWindows<Answer>(
  ask: () => Promise<Answer>,
  machine: Machine = thisMachine(),
): Promise<Answer> {
  try {
    return await ask();
  } catch (error) {
    const code = codeOf(error instanceof Error && error.cause);
    if (machine.platform !== "win32" || !UNKNOWN_SIGNER.test(code)) throw error;
    trusting ??= trustWindowsRoots(machine).catch(() => {
      trusting = undefined;
    });
    await trusting;
    return ask();
  }
}

const ROOTS_SCRIPT = `${POWERSHELL_REPLY}
$refused = @((Get-ChildItem Cert:\\CurrentUser\\Disallowed).Thumbprint)
$roots = Get-ChildItem Cert:\\CurrentUser\\Root | Where-Object Thumbprint -NotIn $refused
Reply (($roots | ForEach-Object { [Convert]::ToBase64String($_.RawData, 'InsertLineBreaks') }) -join '|')`;

/** From now on, for all connections that bring no list of their own. */
async function trustWindowsRoots(machine: Machine): Promise<void> {
  const roots = (await askPowershell(ROOTS_SCRIPT, machine))
    .split("|")
    .map((root) => `-----BEGIN CERTIFICATE-----\n${root}\n-----END CERTIFICATE-----`);
  const { createSecureContext, rootCertificates } = tls;
  // To read them all takes a while: once is enough.
  const context = createSecureContext({ ca: [...rootCertificates, ...roots] });
  Object.assign(tls, {
    createSecureContext: (options: SecureContextOptions = {}) =>
      options.ca || options.cert || options.pfx ? createSecureContext(options) : context,
  });
}
