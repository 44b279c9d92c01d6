export { createMissionReplay } from "./mission_replay.ts";
