export { bl4GameRootCandidates } from "./game_folders.ts";
