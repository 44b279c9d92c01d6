/** Buttons that have the host do something: each says what begins, and then how it went. */

import { messageOf } from "../../shared/errors.ts";
import type { HostResult } from "../../shared/page_api.ts";
import { onClick } from "../controls/clicks.ts";
import type { Kind } from "../controls/lines.ts";
import type { Payload } from "../game/bridge_action.ts";
import { keepRoomForAnswers } from "./answer_place.ts";
import { answerTo } from "./answers.ts";
import { askPlayer, type Question } from "./dialogs.ts";

export interface HostRequest<Reply extends HostResult = HostResult> {
  /** Finds the control. */
  button: string;
  begins: string;
  /** Gets what the player has answered to the question. */
  ask(answer: Payload): Promise<Reply>;
  /** What the player reads where the reply has no words of its own. */
  done: string;
  /** The same in place of the reply's words, for those that tell more than he wants to know of a success. */
  isBrief?: true;
  /** What a refusal is to him: "bad" unless he only wanted to know something. */
  refusal?: Kind;
  question?: () => Question;
  /** Draws what has come of it. */
  take?(reply: Reply): unknown;
}

const running = new Set<HostRequest>();

/**
 * Until he is answered, whoever clicks again means the same; from then on, he is heard. The control may be found once the
 * player has confirmed.
 */
export async function runHostRequest(
  control: Element | (() => Element),
  request: HostRequest,
): Promise<void> {
  const { begins, done, isBrief, refusal = "bad", question, take } = request;
  if (running.has(request)) return;
  const answered = question ? await askPlayer(question()) : {};
  if (!answered) return;
  const answer = answerTo(control instanceof Element ? control : control());
  answer.tell({ text: begins, kind: "warning", isOpen: true });
  running.add(request);
  try {
    const reply = await request.ask(answered).finally(() => running.delete(request));
    const failure = reply.canceled ? "warning" : refusal;
    const text = (!(reply.ok && isBrief) && reply.message) || done;
    const success = reply.isPartial ? "warning" : "ok";
    answer.tell({ text, kind: reply.ok ? success : failure });
    await take?.(reply);
  } catch (error) {
    answer.tell({ text: messageOf(error), kind: "bad" });
  }
}

export function wireHostRequests(requests: readonly HostRequest[]): void {
  for (const request of requests) {
    keepRoomForAnswers(request.button);
    onClick(request.button, (control) => runHostRequest(control, request));
  }
}
