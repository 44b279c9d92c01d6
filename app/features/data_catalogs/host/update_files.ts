import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { messageOf } from "../../../shared/errors.ts";
import type { DataCatalogEntry, DataCatalogManifest, FailedCatalogFile } from "../shared/data_catalogs.ts";
import { type Download, downloadCatalogEntry } from "./download.ts";
import { digestOf } from "./files.ts";
import { loadBundledManifest, loadCachedManifest, TUTORIAL_COPY } from "./local_copy.ts";
import { entryFor, isOlderGameBuild, withAssets } from "./manifest.ts";
import { type CatalogPlaces, cachedFile, cachedManifestFile } from "./places.ts";
import { hasNewerTutorialCopy } from "./tutorial_copy.ts";

/** Brings the cache to what the manifest describes, one file after another; one that hangs holds up no other. */
export async function updateFiles(manifest: DataCatalogManifest, download: Download) {
  const { places, progress, patienceMs } = download;
  const cached = await loadCachedManifest(places);
  const present = [await loadBundledManifest(places), cached];
  const held = heldEntries(manifest, cached);
  const ids: Record<"updated" | "skipped", string[]> = { updated: [], skipped: [] };
  const failed: FailedCatalogFile[] = [];
  const warnings: string[] = [];

  const total = manifest.downloadables.length;
  async function update(entry: DataCatalogEntry, index: number, arriving: () => void): Promise<void> {
    const { id, path, kind, bytes } = entry;
    if (present.some((known) => isOlderGameBuild(entry, entryFor(known, path)))) {
      ids.skipped.push(id);
      warnings.push(olderBuild(entry));
      return;
    }
    const step = { id, path, kind, index, total };
    progress({ ...step, phase: "file", message: `Checking ${id} (${step.index}/${total})...`, bytes });
    try {
      const written = await updateFile(entry, held, { ...download, arriving });
      ids[written ? "updated" : "skipped"].push(id);
      if (written) progress({ ...step, phase: "saved", message: `Updated ${id}`, bytes: written.length });
    } catch (error) {
      failed.push({ id, message: messageOf(error) });
    }
  }

  const updates: Promise<void>[] = [];
  for (const entry of manifest.downloadables) {
    await new Promise<void>((next) => {
      const silence = setTimeout(next, patienceMs).unref();
      const updated = update(entry, updates.length + 1, () => silence.refresh());
      updates.push(updated.then(next));
    });
  }
  await Promise.all(updates);

  await held.write(places).catch((error) => {
    warnings.push(`Could not cache manifest: ${messageOf(error)}`);
  });
  return { ...ids, failed, warnings };
}

const olderBuild = ({ id, game_build }: DataCatalogEntry): string =>
  `${id}: remote game build ${game_build || "unspecified"} is older than the installed catalog; keeping current game data.`;

/** Gives what it has written, if anything. */
async function updateFile(
  entry: DataCatalogEntry,
  held: HeldEntries,
  download: Download,
): Promise<Buffer | undefined> {
  const { places } = download;
  const file = cachedFile(places, entry.path);
  if ((await digestOf(file)) === entry.sha256) {
    held.add(entry);
    return undefined;
  }
  const content = await downloadCatalogEntry(entry, download);
  if (entry.bytes > 0 && entry.bytes !== content.length) throw new Error(`Size mismatch for ${entry.id}.`);
  if (entry.path === TUTORIAL_COPY && (await hasNewerTutorialCopy(places, content))) return undefined;
  await writeFileWhole(file, content);
  held.add(entry);
  // Until then, nobody takes the file for a whole one, and others may be long on their way. The last time tells a problem.
  await held.write(places).catch(() => {});
  return content;
}

type HeldEntries = ReturnType<typeof heldEntries>;

const byPath = (entries: readonly DataCatalogEntry[] = []) =>
  new Map(entries.map((entry) => [entry.path, entry]));

/** What the cache holds: its manifest describes these files and no others, under the name of the newest one. */
function heldEntries(newest: DataCatalogManifest, cached?: DataCatalogManifest) {
  const files = byPath(cached?.files);
  const assets = byPath(cached?.assets);
  const amongFiles = byPath(newest.files);
  return {
    add(entry: DataCatalogEntry): void {
      const [list, other] = amongFiles.has(entry.path) ? [files, assets] : [assets, files];
      list.set(entry.path, entry);
      other.delete(entry.path);
    },
    async write(places: CatalogPlaces): Promise<void> {
      if (files.size === 0) return;
      const manifest = cachedManifestFile(places);
      await queueSettingsWrite(manifest, async () => {
        const lists = { files: [...files.values()], assets: [...assets.values()] };
        const held = { ...newest, ...lists, downloadables: withAssets(lists.files, lists.assets) };
        await writeFileWhole(manifest, `${JSON.stringify(held, null, 2)}\n`);
      });
    },
  };
}
