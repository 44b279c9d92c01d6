import { stateSlice } from "../../../page/state.ts";
import { messageOf } from "../../../shared/errors.ts";

/** They rise with each request, and with whatever makes the ones under way pointless. */
const runs = stateSlice({ serialToolsRunId: 0, validatorRunId: 0 });

type Runs = keyof typeof runs;

/** Whatever is under way no longer counts. */
export function dropAnswers(of: Runs): void {
  runs[of]++;
}

/** The host's answer, also why it has none; undefined when it comes too late to count. */
export async function newestAnswer<Reply extends { ok?: unknown; message?: string }>(
  of: Runs,
  request: Promise<Reply>,
): Promise<Reply | undefined> {
  const run = ++runs[of];
  const reply = await request.catch((error) => ({ ok: false, message: messageOf(error) }) as Reply);
  return run === runs[of] ? reply : undefined;
}
