/*
 * Measures how three long lists answer to typing and clicking: a backpack, 5000 saved items and
 * the catalog of actors. Each list is filled and shown first, then bench.changesOf runs a set of
 * changes on it and sets their time against a copy of what the list then shows. The actors are
 * written to the home folder before the application opens with it, and the three parts follow one
 * another in the same page.
 */
import { mkdir, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { KNOWN_FILES } from "../../../app/features/data_catalogs/host/known_files.ts";
import { catalogPlaces, MANIFEST } from "../../../app/features/data_catalogs/host/places.ts";
import { fullActorCatalog } from "../../catalog_data/actors.ts";
import { catalogManifest } from "../../catalog_data/manifest.ts";
import { newHome, openApplication, profileIn } from "../application.ts";
import type { Figures } from "../figure.ts";
import { ITEM_CODE } from "../items.ts";

/** All actors of the game, as if they had been downloaded. */
async function writeActors(home: string): Promise<number> {
  const catalog = fullActorCatalog();
  const text = JSON.stringify(catalog);
  const { cache } = catalogPlaces(profileIn(home), "");
  await mkdir(cache, { recursive: true });
  await writeFile(join(cache, KNOWN_FILES.dev_spawner_catalog), text);
  // Made from the very text that was written, so that the manifest and the file agree.
  const manifest = catalogManifest(new Map([[KNOWN_FILES.dev_spawner_catalog, text]]));
  await writeFile(join(cache, MANIFEST), JSON.stringify(manifest));
  return catalog.actor_count ?? 0;
}

/** How long lists answer to what the player types and clicks. */
export async function* figures(): Figures {
  const home = await newHome();
  // The files must be in place before the application starts with this home.
  const actors = await writeActors(home);
  const { page } = await openApplication(home);
  const than = "a copy of what is shown";

  const backpack = await page.evaluate(async () => {
    bench.click('[data-workspace-tab="inventory"]');
    bench.click("#invRefreshBtn");
    await bench.until(() => bench.find("#invBackpackGrid").childElementCount);
    // Eight changes make one round, and each round gives their mean. The search ends with an empty
    // text, so the last two clicks meet the unfiltered list, and the next round starts from there
    // too.
    return bench.changesOf("#invBackpackGrid", [
      ...["rarity", "type", "level"].map((key) => () => bench.enter("#invSort", key)),
      ...["s", "sh", ""].map((text) => () => bench.enter("#invSearch", text)),
      ...["#invSortDirBtn", "#invNextPageBtn"].map((button) => () => bench.click(button)),
    ]);
  });
  yield { name: "A full backpack in another order", ...backpack, than, aim: 1.5 };

  const saved = await page.evaluate(async (code) => {
    // The folder follows from at % 100, since that also settles at % 25. Item 130 lies in
    // "Collection 5 / Part 30", and each of the 100 folders holds 50 items. The number behind the
    // code makes every serial different.
    const bookmarks = Array.from({ length: 5000 }, (_, at) => ({
      id: `bench_${at}`,
      name: `${["Thornwick", "Longtide", "Hedgehold"][at % 3]} ${at}`,
      group: `Collection ${at % 25} / Part ${at % 100}`,
      serial: `${code}${at}`,
      created_at: "",
      updated_at: "",
    }));
    // Saved before the section is opened, and a refusal ends the measurement here, not in a long
    // wait for rows.
    const saved = await zorv.saveSerialBookmarks({ version: 1, bookmarks, folders: [] });
    if (!saved.ok) throw new Error(JSON.stringify(saved));
    bench.click('[data-workspace-section="saved"]');
    await bench.until(() => document.querySelector(".bookmark-row"));
    // The folders are looked up at each click, because an element kept from before may have been
    // replaced by a redraw.
    const open = (at: number) => () =>
      document.querySelectorAll<HTMLElement>("[data-saved-folder]")[at]?.click();
    return bench.changesOf(":has(> .bookmark-row)", [
      ...["t", "th", "thornwick 4", ""].map((text) => () => bench.enter("#bookmarkSearch", text)),
      ...[1, 60, 0].map(open),
    ]);
  }, ITEM_CODE);
  yield { name: "5000 saved items in 100 folders searched", ...saved, than, aim: 2 };

  const found = await page.evaluate(async () => {
    bench.click('[data-workspace-tab="dev-spawner"]');
    await bench.until(() => document.querySelector(".dev-actor"));
    // The list is named by its rows and looked up anew for each copy, so every text typed here
    // must leave at least one actor.
    return bench.changesOf(
      ":has(> .dev-actor)",
      ["e", "em", "ember br", "marsh", ""].map((text) => () => bench.enter("#devActorSearch", text)),
    );
  });
  yield { name: `${actors} actors searched`, ...found, than, aim: 1.6 };
}
