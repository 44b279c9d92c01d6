import type { CardRecord } from "../shared/card_record.ts";
import type { ResolverLoadStats } from "../shared/serial_cards.ts";
import {
  defaultDataPaths,
  firstExisting,
  isInvented,
  type ResolverDataPaths,
} from "./game_data/data_paths.ts";
import { type ReadJson, readEachOnce } from "./game_data/json_files.ts";
import {
  buildClassModPassiveNameTables,
  buildEnhancementNamingTables,
  buildShieldNameTable,
} from "./names/gear_name_tables.ts";
import { buildWeaponNamingTables } from "./names/licensed_prefix.ts";
import { mergeCardOntoEntry } from "./names/merge_card.ts";
import { buildInvNamePartIndex } from "./names/name_parts.ts";
import { buildPartTagAndStatIndex } from "./names/part_meta.ts";
import { buildLegitPartIndex } from "./names/part_rules.ts";
import { buildTypeIdIndex } from "./names/parts_map.ts";
import { buildPerkIndexFromUiAndInv } from "./names/perks.ts";
import { type ResolverContext, resolveFromHuman, resolveFromPartNames } from "./names/resolve_card.ts";
import { buildRootNamingIndex, loadNamingStrategies } from "./names/stat_prefix.ts";
import { attachStatsToCard } from "./numbers/attach_stats.ts";
import { loadStatData } from "./numbers/stat_data.ts";

/** Indexes that are at hand take the place of those from the files. */
interface ResolverOptions extends Partial<ResolverContext> {
  sourceRoot?: string;
  /** Lists that take the place of the usual ones. */
  paths?: Partial<ResolverDataPaths>;
  /** Without perks, cards have no texts of their parts. */
  loadPerks?: boolean;
  /** Without stats, they have no numbers. */
  loadStats?: boolean;
}

export interface CardResolver {
  ctx: ResolverContext;
  resolveFromHuman: (text: string) => CardRecord;
  resolveFromPartNames: (typeId: number | string, names: readonly string[]) => CardRecord;
  mergeCardOntoEntry: typeof mergeCardOntoEntry;
  stats: ResolverLoadStats;
}

/** Reads all that is known of items. What is missing or broken counts as empty: the cards then say less. */
export function loadResolver({
  sourceRoot = process.cwd(),
  paths: chosenPaths,
  loadPerks = true,
  loadStats = true,
  ...ready
}: ResolverOptions = {}): CardResolver {
  const readAny = readEachOnce();
  const paths = { ...defaultDataPaths(sourceRoot), ...chosenPaths };
  const qebPath = firstExisting(paths.qebPartsMap, readAny);
  const legitPath = firstExisting(paths.legitRules, readAny);
  const partsMap = readAny(qebPath);
  /** The numbers of invented items would pass for those of the game's own. */
  const read: ReadJson = (path) =>
    isInvented(readAny(path)) && !isInvented(partsMap) ? null : readAny(path);
  const [inv, tables] = [paths.inv.map(read), paths.gbxTables.map(read)];
  const statData = loadStats ? loadStatData({ sourceRoot, read }) : null;
  const ctx: ResolverContext = {
    typeIdIndex: buildTypeIdIndex(partsMap),
    isInvented: isInvented(partsMap),
    legitByKey: buildLegitPartIndex(read(legitPath)),
    perkByPart: loadPerks ? buildPerkIndexFromUiAndInv(paths.uiStat.map(read), inv) : new Map(),
    partMetaByKey: buildPartTagAndStatIndex(inv),
    namingTables: buildWeaponNamingTables(tables),
    namingStrategies: loadNamingStrategies(paths.invNameStrategy.map(read)),
    rootNamingIndex: buildRootNamingIndex(inv),
    invNameParts: buildInvNamePartIndex(paths.invNamePart.map(read)),
    shieldNameTable: buildShieldNameTable(tables),
    enhancementNaming: buildEnhancementNamingTables(tables),
    classModPassiveTables: buildClassModPassiveNameTables(tables),
    attachStats: statData && ((card) => attachStatsToCard(card, statData)),
    ...ready,
  };
  return {
    ctx,
    resolveFromHuman: (text) => resolveFromHuman(text, ctx),
    resolveFromPartNames: (typeId, names) => resolveFromPartNames(typeId, names, ctx),
    mergeCardOntoEntry,
    stats: {
      type_ids: ctx.typeIdIndex.size,
      legit_parts: ctx.legitByKey.size,
      perk_parts: ctx.perkByPart.size,
      naming_mfgs: ctx.namingTables.size,
      naming_strategies: ctx.namingStrategies.size,
      part_meta: ctx.partMetaByKey.size,
      inv_name_parts: ctx.invNameParts.size,
      shield_name_rows: ctx.shieldNameTable.size,
      attributes: statData?.attributes.size ?? 0,
      datatables: statData?.tables.size ?? 0,
      inv_roots: statData?.invRoots.size ?? 0,
      qeb_path: qebPath,
      legit_path: legitPath,
    },
  };
}
