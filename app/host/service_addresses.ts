/**
 * The services that the application speaks to, in one place. The names here are reserved ones that lead
 * nowhere; whoever runs the services puts theirs in.
 */
const ADDRESSES = {
  downloads: "https://downloads.zorv.invalid",
  failureReports: "https://reports.zorv.invalid",
  relay: "wss://relay.zorv.invalid",
  communityLibrary: "https://community.zorv.invalid",
  codeSite: "https://codes.zorv.invalid",
  rollSite: "https://rolls.zorv.invalid",
};

export type Service = keyof typeof ADDRESSES;

/** In a run from source, `ZORV_RELAY_URL` and its like lead to a service of one's own. */
export function serviceAddress(
  service: Service,
  packaged: boolean,
  env: Readonly<Record<string, string | undefined>> = process.env,
): string {
  const variable = `ZORV_${service.replace(/[A-Z]/g, "_$&").toUpperCase()}_URL`;
  return (!packaged && env[variable]) || ADDRESSES[service];
}
