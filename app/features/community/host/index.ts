export { createCommunityLibrary } from "./community_operations.ts";
