import { elementGroup } from "../../../page/elements.ts";

/** Where commands for players show what the game answered. */
export const { boostOutput } = elementGroup({ boostOutput: "pre" });
