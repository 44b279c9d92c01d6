import { readFileSync } from "node:fs";
import { join } from "node:path";
import { codeOf, messageOf } from "../../shared/errors.ts";
import { parseJsonText } from "../../shared/json_text.ts";
import { isOnThisComputer } from "../../shared/loopback.ts";
import { recordOf } from "../../shared/loose_values.ts";
import type { Installation } from "../launch/product_identity.ts";
import { log } from "../log.ts";

/**
 * The services that the application speaks to, in one place. The names here are reserved ones that lead nowhere.
 * Whoever publishes the application names theirs in `services.json`, in the folder of its resources.
 */
const ADDRESSES = {
  downloads: "https://downloads.zorv.invalid",
  failureReports: "https://reports.zorv.invalid",
  relay: "https://relay.zorv.invalid",
  communityLibrary: "https://community.zorv.invalid",
  codeSite: "https://codes.zorv.invalid",
  rollSite: "https://rolls.zorv.invalid",
};

type Service = keyof typeof ADDRESSES;

type Environment = Readonly<Record<string, string | undefined>>;

/** In a run from source, `ZORV_RELAY_URL` and its like lead to a service of one's own. The library's has another name, too. */
export const chosenAddress = (service: Service, env: Environment = process.env): string | undefined =>
  env[`ZORV_${service.replace(/[A-Z]/g, "_$&").toUpperCase()}_URL`] ||
  (service === "communityLibrary" ? env.ZORV_TEST_COMMUNITY_URL : undefined);

export function serviceAddresses(
  { packaged, resources }: Installation,
  env?: Environment,
): Record<Service, string> {
  const published = packaged ? readAddresses(join(resources, "services.json")) : {};
  const addresses = Object.entries(ADDRESSES).map(([name, reserved]) => {
    const service = name as Service;
    const given = packaged ? safeAddress(service, published[service]) : chosenAddress(service, env);
    return [service, given || reserved];
  });
  return Object.fromEntries(addresses);
}

function readAddresses(file: string): Record<string, unknown> {
  try {
    return recordOf(parseJsonText(readFileSync(file, "utf8")));
  } catch (error) {
    if (codeOf(error) !== "ENOENT") log(`services.json can't be used: ${messageOf(error)}`);
    return {};
  }
}

/** Nobody between us and a service may read or change what we exchange. */
function safeAddress(service: Service, given: unknown): string | undefined {
  if (given === undefined) return undefined;
  const address = new URL(URL.canParse(String(given)) ? String(given) : "about:blank");
  const allowed = ["https:", ...(isOnThisComputer(address) ? ["http:"] : [])];
  if (allowed.includes(address.protocol)) return String(given);
  log(`services.json: the address of ${service} must begin with "https://".`);
  return undefined;
}
