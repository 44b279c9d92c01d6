export { createCommunityLibrary } from "./community_operations.ts";
export { libraryPictures } from "./library_service.ts";
