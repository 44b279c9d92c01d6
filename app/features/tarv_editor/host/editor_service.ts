/** What the editor's page asks for: saves, items, and their way to the players. */

import type { ItemResolver } from "../../item_resolver/host/index.ts";
import type { DeliveryOrder, DeliveryTarget, EditorApi } from "../shared/editor_api.ts";
import type { editorRoutes } from "../shared/editor_host.ts";
import type { createDelivery } from "./delivery.ts";
import type { createEditorItems } from "./editor_items.ts";
import type { RunSaveJob } from "./saves/save_jobs.ts";

/** Whom the game's commands reach without one player being named first. */
const TARGETS: readonly DeliveryTarget[] = ["local", "all", "nonhost"];

interface EditorTools extends Pick<ItemResolver, "itemData"> {
  items: ReturnType<typeof createEditorItems>;
  delivery: ReturnType<typeof createDelivery>;
  runSaveJob: RunSaveJob;
}

type Api = {
  [Command in keyof EditorApi]: (asked: EditorApi[Command]["ask"]) => Promise<EditorApi[Command]["answer"]>;
};

/** Answers a question by its route. What it refuses says why, in a sentence for the player. */
export type EditorService = Record<keyof typeof editorRoutes, (asked: never) => Promise<object>>;

export function createEditorService({ items, itemData, delivery, runSaveJob }: EditorTools) {
  /** Nobody else gets anything until somebody chooses so. */
  let target: DeliveryTarget = "local";

  async function chooseTarget(chosen: DeliveryTarget) {
    if (!TARGETS.includes(chosen)) throw new Error("Choose who gets the items.");
    target = chosen;
    return { target };
  }

  const api: Api = {
    async open_save({ save }) {
      const opened = await runSaveJob("open", save);
      const codes = opened.lists.flatMap(({ slots }) => slots.map(({ code }) => code));
      return { ...opened, items: await items.describe([...new Set(codes)]) };
    },
    async change_save({ save, changes, name }) {
      const codes = [...(changes.items ?? []), ...(changes.added ?? [])].map(({ code }) => code);
      await items.check(codes.filter((code) => code !== null));
      return { data: await runSaveJob("change", save, changes, name) };
    },
    read_items: async (asked) => ({ items: await items.describe(asked.items, asked.level) }),
  };

  return {
    async "/api.php"({ command, ...asked }: { command: keyof Api }) {
      if (!Object.hasOwn(api, command)) throw new Error("Unknown editor command.");
      return api[command](asked as never);
    },
    /** Saves as their text, and back. */
    async "/blcrypt/api.php"(asked: Record<"command" | "steamid" | "yaml_content" | "sav_data", string>) {
      const { command, steamid = "", yaml_content, sav_data } = asked;
      return command === "encrypt"
        ? { sav_data: await runSaveJob("encrypt", yaml_content, steamid) }
        : { yaml_content: await runSaveJob("decrypt", sav_data, steamid) };
    },
    "/LegitItems/nexus_data_proxy.php": ({ kind = "0" }: { kind?: string }) => itemData(Number(kind)),
    "/zorv/status": async () => ({ ...(await delivery.status()), target }),
    "/zorv/target": (asked: { target: DeliveryTarget }) => chooseTarget(asked.target),
    async "/zorv/deliver"({ codes, target }: DeliveryOrder) {
      await items.check(codes);
      await chooseTarget(target);
      return { message: await delivery.give({ codes, target }) };
    },
  } satisfies EditorService;
}
