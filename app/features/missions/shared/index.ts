export type * from "./full_progress.ts";
export * from "./job_channel.ts";
export * from "./job_kinds.ts";
export type * from "./mission_job.ts";
export * from "./playthrough.ts";
export type * from "./previews.ts";
