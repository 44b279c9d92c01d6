import type { Feature } from "../feature.ts";

const start = () => ({ dialogue_skip: false });

type State = ReturnType<typeof start>;

export const dialogueSkip = {
  start,

  actions: {
    quick_menu_action(state, { action }) {
      if (action === "dialogue_skip_toggle") state.dialogue_skip = !state.dialogue_skip;
      else if (action !== "dialogue_skip_status") throw new Error(`The in-game menu has no "${action}".`);
      const enabled = state.dialogue_skip;
      return { enabled, message: `Dialogue skip is ${enabled ? "on" : "off"}.` };
    },
  },
} satisfies Feature<State>;
