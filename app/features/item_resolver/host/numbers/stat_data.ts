import { join } from "node:path";
import { defaultLegitItems } from "../game_data/data_paths.ts";
import { type ReadJson, readEachOnce } from "../game_data/json_files.ts";
import {
  type BehaviorProperties,
  type BehaviorRules,
  behaviorPropertiesIn,
  readBehaviorRules,
} from "./data/behaviors.ts";
import { type ClassDefaults, readClassDefaults } from "./data/class_defaults.ts";
import { type DataTables, loadDatatables } from "./data/data_tables.ts";
import {
  type Definition,
  type Definitions,
  dumpsIn,
  type InvRootEntry,
  loadInvRoots,
  loadKeyedRecords,
} from "./data/dumps.ts";
import { loadSkills, type Skill } from "./data/skills.ts";

/** What the numbers of every item are worked out from. It is read once and never changed. */
export interface StatData {
  attributes: Definitions;
  globals: Definitions;
  uiStats: Definitions;
  tables: DataTables;
  /** How strong each element's effect is; its cells are records. */
  statusDefaults: Definition | undefined;
  invAspects: Definitions;
  invStats: Definitions;
  rarities: Definitions;
  progressGraphs: Definitions;
  skills: ReadonlyMap<string, Skill>;
  invRoots: ReadonlyMap<string, InvRootEntry>;
  behaviorRules: BehaviorRules;
  behaviorProperties: BehaviorProperties;
  classDefaults: ClassDefaults;
}

interface StatDataSource {
  sourceRoot: string;
  read?: ReadJson;
}

/** What is missing reads as empty; the items then say what they lack. */
export function loadStatData({ sourceRoot, read = readEachOnce() }: StatDataSource): StatData {
  const folder = defaultLegitItems(sourceRoot);
  const dumps = dumpsIn(folder, read);
  const keyed = (table: string, file = table) => loadKeyedRecords(dumps(file), table);
  const rules = (name: string) => read(join(folder, name));

  const attributes = keyed("attribute");
  const tables = keyed("gbx_ue_data_table");
  return {
    attributes,
    globals: keyed("globals", "Resident"),
    uiStats: keyed("ui_stat"),
    tables: loadDatatables(tables, rules("native_table_row_defaults.json")),
    statusDefaults: tables.get("status_application_defaults"),
    invAspects: keyed("inv_aspect", "Resident"),
    invStats: keyed("inv_stat"),
    rarities: keyed("rarity", "Rarity"),
    progressGraphs: keyed("progress_graph"),
    skills: loadSkills(keyed("skilltrees_data")),
    invRoots: loadInvRoots(dumps("inv", /inv_(name|stat|custom)/)),
    behaviorRules: readBehaviorRules(rules("native_behavior_rules.json")),
    behaviorProperties: behaviorPropertiesIn(attributes),
    classDefaults: readClassDefaults(rules("native_equipment_defaults.json"), attributes),
  };
}
