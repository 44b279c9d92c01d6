/**
 * What the editor's process can't do by itself: saves are encrypted, items named and the game found by the application
 * alone. It starts this program, writes a question a line, and reads the answers, which name their questions.
 */

import { join } from "node:path";
import { createInterface } from "node:readline";
import { createBridgeClient } from "../../../../host/bridge/bridge_client.ts";
import { findInstallation } from "../../../../host/launch/product_identity.ts";
import { BRIDGE_PORTS, bridgePorts } from "../../../../shared/bridge.ts";
import { messageOf } from "../../../../shared/errors.ts";
import { decryptSave, encryptSave, saveProblem } from "../../../save_files/host/index.ts";
import { createDelivery } from "./delivery.ts";
import { createItemData } from "./item_data.ts";

const resources = process.env.ZORV_DESKTOP_RESOURCES ?? "";
const { packaged } = findInstallation(process.execPath, resources);
const items = createItemData(join(resources, "app", "resources"));
const delivery = createDelivery(
  createBridgeClient({ ports: packaged ? BRIDGE_PORTS : bridgePorts(process.env) }),
);

interface Sealed {
  data: string;
  account: string;
}

const tools = {
  decrypt({ data, account }: Sealed): string {
    const text = decryptSave(Buffer.from(data, "base64"), account);
    return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(text);
  },

  encrypt({ text, account }: { text: string; account: string }): string {
    const save = encryptSave(text, account);
    // The game gets nothing that can't be opened again.
    if (!Buffer.from(text).equals(decryptSave(save, account)))
      throw new Error("The save could not be sealed.");
    return Buffer.from(save).toString("base64");
  },

  /** Why nobody's account opens the save; empty when one may. */
  save_problem: ({ data }: Sealed) => saveProblem(Buffer.from(data, "base64")),

  describe_items: items.describe,
  item_data: items.read,
  delivery_status: delivery.status,
  deliver: delivery.give,
};

interface Question {
  id: number;
  tool: keyof typeof tools;
  input: unknown;
}

async function answer({ id, tool, input }: Question) {
  try {
    return { id, result: await (tools[tool] as (input: unknown) => unknown)(input) };
  } catch (error) {
    return { id, error: messageOf(error) };
  }
}

// It ends with whoever asks.
createInterface({ input: process.stdin }).on("line", async (line) => {
  process.stdout.write(`${JSON.stringify(await answer(JSON.parse(line)))}\n`);
});
