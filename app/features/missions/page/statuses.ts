/** How the game's jobs stand, also those that this page has not begun. */

import type { MissionJob } from "../shared/index.ts";
import { jobs, tellOfJob } from "./jobs.ts";
import { chooseReplayMethod, missionTools, noteUnheard } from "./panel_state.ts";

/** The one that a player asks for first comes last. */
const jobNames = ["objective", "practice", "mission"] as const;

const keyOf = ({ id, state }: MissionJob): string => (id ? `${id}:${state}` : "");

/** It waits for somebody: to be moved on, repaired or closed. */
export const isOpen = ({ state = "" }: MissionJob): boolean =>
  ["running", "uncertain", "stopped"].includes(state);

/** They may have been started, or moved on, from elsewhere. True when one of them stands otherwise than before. */
export async function syncStatuses(): Promise<boolean> {
  const looks = await Promise.all(
    jobNames.map(async (name) => {
      const { job } = jobs[name];
      return { name, job, reply: await jobs[name].read() };
    }),
  );
  for (const { reply } of looks) noteUnheard(reply);
  // What the page does with them meanwhile, it hears sooner.
  if (missionTools.missionOperation || missionTools.isMissionStopping) return false;
  // All at once, and drawn at once: until then, the buttons are for what stands beside them.
  const news = looks
    .filter(({ name, job, reply }) => {
      const channel = jobs[name];
      return channel.job === job && channel.adopt(reply) && keyOf(reply) !== keyOf(job);
    })
    .map(({ name }) => name);
  if (!news.length) return false;
  // After a reload of the page, the other method would offer no way to go on with it. One that has halted can't go on.
  if (news.includes("practice") && jobs.practice.job.state === "running") chooseReplayMethod("live");
  const held = news.filter((name) => jobs[name].job.id);
  const told = held.find((name) => isOpen(jobs[name].job)) ?? held.at(-1) ?? "mission";
  tellOfJob(told, jobs[told].job);
  return true;
}
