import type { PythonTools } from "../../../host/python/python_tools.ts";
import { textOf } from "../../../shared/loose_values.ts";
import type { PartsBreakdownReply } from "../shared/code_catalog.ts";

const LIMIT_MS = 20_000;

const BREAKDOWN = `import json, sys
from external_serial_tools import serial_parts_breakdown_for_value
try:
    print(json.dumps({"ok": True, "breakdown": serial_parts_breakdown_for_value(sys.stdin.read())}))
except Exception as error:
    print(json.dumps({"ok": False, "message": str(error), "breakdown": ""}))`;

/** The parts of an item, in words. */
export const bl4PartsBreakdown = (
  { runExternalPythonJson }: Pick<PythonTools, "runExternalPythonJson">,
  serial: unknown,
): Promise<PartsBreakdownReply> => runExternalPythonJson(BREAKDOWN, textOf(serial), LIMIT_MS);
