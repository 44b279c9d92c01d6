export type * from "./community_calls.ts";
export type { CommunityFolder, CommunityItem } from "./community_folder_contract.ts";
export * as communityFolderContract from "./community_folder_contract.ts";
