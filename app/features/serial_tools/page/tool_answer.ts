import { messageOf } from "../../../shared/errors.ts";

/** A tool that could not be asked has an answer too: why. */
export const toolAnswer = <Reply extends { ok?: unknown; message?: string }>(
  request: Promise<Reply>,
): Promise<Reply> => request.catch((error) => ({ ok: false, message: messageOf(error) }) as Reply);
