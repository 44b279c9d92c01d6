export type { VersionInfo } from "./version_info.ts";
