/** Starts and stops the lobby, and steers the menu through which friends come. */

import {
  onPress,
  type PressedCommand,
  pressCommand,
  wireActionButtons,
} from "../../../page/actions/action_buttons.ts";
import { forgetAnswersIn } from "../../../page/actions/answers.ts";
import { isCancelled, isUnanswered, outcomeOf, toGameAtOnce } from "../../../page/actions/command.ts";
import { elementGroup } from "../../../page/elements.ts";
import { bridgeAction } from "../../../page/game/bridge_action.ts";
import { actionSucceeded } from "../../../page/game/replies.ts";
import { bridgeStatus } from "../../../page/game/status.ts";
import type { Loose } from "./fields.ts";
import { readForm } from "./form.ts";
import { lobbyState } from "./lobby_state.ts";
import { drawControls, lobbyEls, takeReply } from "./lobby_view.ts";
import { CANCELLED, sendConfig } from "./send_config.ts";
import { startProblem } from "./start_checks.ts";

const { afkTransfer, afkTransferBar, afkTransferCancel } = elementGroup({
  afkTransfer: "div",
  afkTransferBar: "progress",
  afkTransferCancel: "button",
});

/**
 * Long lists take their time: the player sees how far they are, and may think better of it. What the game's mod can do
 * is what it said at the click: on the way, a busy game may miss a status, and again while he types the password.
 */
const postStart =
  (lobby: Loose): typeof bridgeAction =>
  async (action, payload = {}, waitMs, onPutOff) => {
    const cancel = new AbortController();
    const { signal } = cancel;
    for (const button of [afkTransferCancel, lobbyEls.afkStop]) {
      button.addEventListener("click", () => cancel.abort(), { signal });
    }
    try {
      return await sendConfig(action, payload, {
        request: (name, part) => bridgeAction(name, part, waitMs, onPutOff),
        isSupported: lobby.config_upload_supported === true,
        arrived(parts, all) {
          // Once all is there, the lobby starts.
          afkTransfer.hidden = parts === all;
          afkTransferBar.value = parts / all;
        },
        cancelled: signal,
      });
    } finally {
      afkTransfer.hidden = true;
      // The button forgets this start.
      cancel.abort();
    }
  };

function setBusy(isBusy: boolean): void {
  lobbyState.afkIsBusy = isBusy;
  drawControls();
}

/** What the reply leaves out, the next status has. */
function takeAnswer(reply: unknown): void {
  takeReply(reply);
  void bridgeStatus({ quiet: true });
}

/** The lobby may be open, and be closed again, before the game answers the first of them. */
let newest: PressedCommand | undefined;

async function run(button: HTMLElement, command: PressedCommand): Promise<void> {
  if (lobbyState.afkIsBusy) return;
  newest = command;
  let isSent = false;
  const show = (reply: unknown) => {
    isSent = true;
    takeReply(reply);
  };
  setBusy(true);
  try {
    // A phone may have opened a lobby meanwhile: whoever stops that one does not want his own after it.
    const withdrawn = () => (newest === command ? "" : CANCELLED);
    const result = await pressCommand(button, { ...command, show, withdrawn });
    // The lobby itself tells of it from now on.
    if (actionSucceeded(result)) forgetAnswersIn(lobbyEls.afkState);
    // Whoever was refused here can put it right at once.
    if (isSent) await bridgeStatus({ quiet: true });
    // It may have opened, and closed again, although the game has not answered.
    const hasChanged = newest !== command || (isUnanswered(result) && !lobbyState.afkIsBusy);
    if (hasChanged) forgetAnswersIn(lobbyEls.afkState);
  } finally {
    if (newest === command) setBusy(false);
  }
}

const start = (isTest: boolean) => (button: HTMLElement) => {
  const lobby = lobbyState.afkLobby ?? {};
  return run(button, {
    action: "afk_lobby_start",
    payload: () => ({ ...readForm(), ...(isTest && { test_host: true }) }),
    problem: () => startProblem({ chosen: readForm(), lobby, isTest }),
    post: postStart(lobby),
    outcome: (result) =>
      isCancelled(result) ? { text: CANCELLED, kind: "warning" } : outcomeOf(result, "afk_lobby_start"),
  });
};

const SHIFT_MODES = {
  "#afkCloseShift": "close",
  "#afkBackgroundStart": "background_start",
  "#afkBackgroundShow": "background_show",
  "#afkBackgroundStop": "background_stop",
};

export function wireCommands(): void {
  onPress("#afkStart", start(false));
  onPress("#afkTestHost", start(true));
  onPress("#afkStop", (button) => run(button, { action: "afk_lobby_stop", route: toGameAtOnce }));
  wireActionButtons(
    Object.entries(SHIFT_MODES).map(([button, mode]) => ({
      button,
      action: "shift_overlay_control",
      payload: () => ({ mode }),
      show: takeAnswer,
    })),
  );
}
