import { recordOf } from "../../shared/loose_values.ts";
import type { StoreFormat } from "./json_store.ts";
import { profileStore } from "./profile_store.ts";

/**
 * One of the user's files with a preset and a tick beside it. Page and phone save both at once, but mean one of them: a
 * click on the tick brings along the preset that its sender knows, and a preset the tick.
 */
export const presetStore = <Data extends { preset: unknown }>(
  filename: string,
  tick: keyof Data & string,
  format: StoreFormat<Data>,
) =>
  profileStore<Data>(filename, format, {
    entriesOf: Object.entries,
    merged(payload, stored, { isUntouched, isNewer }) {
      const sent = recordOf(payload);
      // Whoever saves a preset means it also when it is the one that he was told.
      if (isUntouched(tick)) return { ...sent, [tick]: stored[tick] };
      return isNewer("preset", stored.preset) ? { ...sent, preset: stored.preset } : sent;
    },
  });
