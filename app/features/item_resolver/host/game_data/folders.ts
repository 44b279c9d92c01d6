import { join } from "node:path";

/** Below the application's resources. */
export const TOOL_FOLDER = "external_app/v22_parts_codes_fixed";

/** Where the dumps of the game's tables lie. */
export const defaultLegitItems = (sourceRoot: string): string =>
  join(sourceRoot, TOOL_FOLDER, "tarv_editor/LegitItems");
