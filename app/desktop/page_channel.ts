import { messageOf } from "../shared/errors.ts";
import { PackedReply } from "../shared/packed_reply.ts";
import { readPlainData, writePlainData } from "../shared/plain_data.ts";
import type { DevtoolsSession } from "./devtools_pipe.ts";
import {
  type FromPage,
  type PageSetup,
  type PlacementReport,
  TO_HOST,
  TO_PAGE,
  type ToPage,
} from "./page_protocol.ts";

/** The page does nothing else while it takes a part in, and a picture would keep it from drawing for several frames. */
const PART = 32 * 1024;

interface PageChannelOptions extends PageSetup {
  /** The page's top frame. */
  frameId: string;
  /** The bundled script that offers `zorv` to the page. */
  pageScript: string;
  answer(method: string, args: unknown[]): unknown;
  onPlacement(placement: PlacementReport): void;
  onLoaded(): void;
}

export interface PageChannel {
  notify(notification: string, payload: unknown): void;
}

/**
 * Carries the page's calls to the host and the replies back. The browser offers the road to every frame of
 * the page, so a message counts only when it comes from the top frame, and from our own origin there.
 */
export async function openPageChannel(
  session: DevtoolsSession,
  { frameId, pageScript, answer, onPlacement, onLoaded, ...setup }: PageChannelOptions,
): Promise<PageChannel> {
  /** The page's present script context; a reload brings a new one, whose plain number may be the same again. */
  let page: { id: number; uniqueId: string } | undefined;

  const tell = (uniqueContextId: string, message: ToPage): void => {
    const text = writePlainData(message);
    for (let at = 0; at < text.length; at += PART) {
      const end = at + PART;
      const expression = `${TO_PAGE}(${JSON.stringify(text.slice(at, end))}, ${end < text.length})`;
      // A page that has gone or is loading anew wants no replies.
      session.send("Runtime.evaluate", { expression, uniqueContextId }).catch(() => {});
    }
  };

  session.on("Runtime.executionContextCreated", ({ context }) => {
    const { isDefault, frameId: frame } = context.auxData as { isDefault?: boolean; frameId?: string };
    if (isDefault && frame === frameId) page = context.origin === setup.origin ? context : undefined;
  });
  session.on("Runtime.executionContextDestroyed", ({ executionContextId }) => {
    if (page?.id === executionContextId) page = undefined;
  });

  session.on("Runtime.bindingCalled", async ({ name, payload, executionContextId }) => {
    if (name !== TO_HOST || !page || executionContextId !== page.id) return;
    const context = page.uniqueId;
    const message = readMessage(payload);
    if (!message) return;
    if ("loaded" in message) return onLoaded();
    if ("placement" in message) return onPlacement(message.placement);
    if ("files" in message) {
      return tell(context, {
        files: message.files,
        paths: await filePaths(session, context, message.files),
      });
    }
    const { id } = message;
    try {
      const reply = await answer(message.call, message.args);
      tell(context, reply instanceof PackedReply ? { id, packed: reply.packed } : { id, reply });
    } catch (error) {
      tell(context, { id, error: messageOf(error) });
    }
  });

  // Sent together: the pipe keeps their order, so one round trip is enough.
  await Promise.all([
    session.send("Runtime.enable"),
    session.send("Runtime.addBinding", { name: TO_HOST }),
    runInEveryFrame(session, `{const zorvSetup=${JSON.stringify(setup)};${pageScript}}`),
  ]);

  return {
    notify: (notification, payload) => {
      if (page) tell(page.uniqueId, { notification, payload });
    },
  };
}

function readMessage(payload: string): FromPage | undefined {
  try {
    const message = readPlainData(payload);
    return message instanceof Object ? (message as FromPage) : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Sandboxed frames have processes of their own, and are reached one by one. Where a frame may run no scripts,
 * a world apart from its own still runs ours.
 */
async function runInEveryFrame(session: DevtoolsSession, source: string, worldName = ""): Promise<void> {
  session.on("Target.attachedToTarget", ({ sessionId }) => {
    // The frame may have gone already.
    runInEveryFrame(session.attached(sessionId), source, "zorv").catch(() => {});
  });
  await Promise.all([
    session.send("Page.enable"),
    session.send("Page.addScriptToEvaluateOnNewDocument", { source, worldName, runImmediately: true }),
    session.send("Target.setAutoAttach", {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
      filter: [{ type: "iframe" }],
    }),
  ]);
}

/** The paths of the files that the page holds under this number; empty where the browser knows none. */
async function filePaths(
  session: DevtoolsSession,
  uniqueContextId: string,
  batch: number,
): Promise<string[]> {
  const read = async (expression: string) =>
    (await session.send("Runtime.evaluate", { expression, uniqueContextId })).result;
  try {
    const files = `${TO_PAGE}.files(${Number(batch)})`;
    const count = Number((await read(`${files}.length`)).value);
    return await Promise.all(
      Array.from({ length: count }, async (_, at) => {
        const { objectId } = await read(`${files}[${at}]`);
        if (!objectId) return "";
        const { path } = await session.send("DOM.getFileInfo", { objectId });
        await session.send("Runtime.releaseObject", { objectId });
        return path;
      }),
    );
  } catch {
    return [];
  }
}
