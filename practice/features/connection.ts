import type { Feature } from "../state.ts";

export const connection: Feature = {
  actions: {
    clear_external_log: () => ({ message: "Bridge markers cleared." }),
  },
};
