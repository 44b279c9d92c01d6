import { stat } from "node:fs/promises";
import { join } from "node:path";
import { readWholeText } from "../../../host/files/held_files.ts";
import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { handlersOf } from "../../../host/operation_registry.ts";
import { setAside } from "../../../host/profile_stores/json_store.ts";
import { storedText } from "../../../host/profile_stores/stored_fields.ts";
import { codeOf, messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import type { HostResult } from "../../../shared/page_api.ts";
import { isRecord } from "../../../shared/plain_data.ts";
import {
  type InventoryEntry,
  type InventorySnapshot,
  type InventorySnapshotReply,
  inventorySnapshotOperations,
} from "../shared/inventory.ts";

const LARGEST_FILE = 32 * 1024 * 1024;
const MOST_ENTRIES = 20_000;
const LONGEST_SERIAL = 200_000;
const LONGEST_READING = 1000;

/** What the game said of the item itself. Anything computed may be outdated when it is shown again. */
const KEPT_FIELDS: readonly (keyof InventoryEntry)[] = [
  "serial",
  "origin",
  "slot",
  "backpack_index",
  "label",
  "display_name",
  "summary",
  "card_name",
  "meta_source",
  "card_ok",
  "level",
  "item_type",
  "category",
  "rarity",
  "manufacturer",
  "element",
  "damage_type",
];

export const SNAPSHOT_FILENAME = "inventory_snapshot.json";

const snapshotPath = (profile: string): string => join(profile, SNAPSHOT_FILENAME);

function checkSize(bytes: number): void {
  if (bytes > LARGEST_FILE) throw new Error("Inventory snapshot is too large.");
}

const isPlainValue = (value: unknown): boolean =>
  typeof value === "string" || typeof value === "boolean" || Number.isFinite(value);

function normalizeEntry(entry: unknown): InventoryEntry {
  if (!isRecord(entry)) throw new Error("Invalid inventory entry.");
  if (typeof entry.serial === "string" && entry.serial.length > LONGEST_SERIAL) {
    throw new Error("Inventory serial is too long.");
  }
  const kept = KEPT_FIELDS.filter((field) => isPlainValue(entry[field]));
  return Object.fromEntries(kept.map((field) => [field, entry[field]]));
}

function normalizeEntries(entries: unknown[]): InventoryEntry[] {
  if (entries.length > MOST_ENTRIES) throw new Error("Inventory snapshot has too many entries.");
  return entries.map(normalizeEntry);
}

/** Fails when it is no snapshot: half an inventory must not pass for a whole one. */
export function normalizeSnapshot(payload: unknown): InventorySnapshot {
  const { version, saved_at, reading, target, truncated, equipped, backpack } = recordOf(payload);
  const savedAt = new Date(storedText(saved_at));
  if (
    version !== 1 ||
    Number.isNaN(savedAt.getTime()) ||
    !Array.isArray(equipped) ||
    !Array.isArray(backpack)
  ) {
    throw new Error("Invalid inventory snapshot.");
  }
  return {
    version,
    saved_at: savedAt.toISOString(),
    reading: storedText(reading, "Unknown player").slice(0, LONGEST_READING),
    ...(storedText(target) && { target: storedText(target).slice(0, LONGEST_READING) }),
    truncated: Boolean(truncated),
    equipped: normalizeEntries(equipped),
    backpack: normalizeEntries(backpack),
  };
}

export async function loadSnapshot(profile: string): Promise<InventorySnapshotReply> {
  const path = snapshotPath(profile);
  try {
    checkSize((await stat(path)).size);
    return {
      ok: true,
      snapshot: normalizeSnapshot(JSON.parse(await readWholeText(path))),
    };
  } catch (error) {
    return codeOf(error) === "ENOENT"
      ? { ok: true, snapshot: null }
      : { ok: false, message: messageOf(error) };
  }
}

export async function saveSnapshot(profile: string, payload: unknown): Promise<HostResult> {
  const path = snapshotPath(profile);
  try {
    const text = JSON.stringify(normalizeSnapshot(payload));
    checkSize(Buffer.byteLength(text));
    await queueSettingsWrite(path, async () => {
      const { ok } = await loadSnapshot(profile);
      if (!ok) await setAside(path, new Date());
      await writeFileWhole(path, text);
    });
    return { ok: true };
  } catch (error) {
    return { ok: false, message: messageOf(error) };
  }
}

export const inventorySnapshotHandlers = (profile: string) =>
  handlersOf(inventorySnapshotOperations, {
    loadInventorySnapshot: () => loadSnapshot(profile),
    saveInventorySnapshot: (_context, snapshot) => saveSnapshot(profile, snapshot),
  });
