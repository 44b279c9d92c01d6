import { version } from "../../package.json";
import type { Feature } from "../feature.ts";

const start = () => ({
  /** Every desktop that ever reported, and whether it is still there. */
  desktop_sessions: new Map<string, boolean>(),
});

export const connection = {
  start,

  status: () => ({ diagnostics: { zorv_mod_version: version, quillarn_available: true } }),

  actions: {
    clear_external_log: () => ({ message: "Bridge markers cleared." }),
  },
} satisfies Feature<ReturnType<typeof start>>;
