import { handlersOf } from "../../../host/operation_registry.ts";
import type { PythonTools } from "../../../host/python/python_tools.ts";
import {
  type SerialConvertResult,
  serialToolsOperations,
  type ValidatorResult,
} from "../shared/serial_tools.ts";

/** What JSON has no form for is printed as text. */
const snippet = (module: string, name: string) => `import json, sys
from ${module} import ${name}
print(json.dumps(${name}(sys.stdin.read()), default=str))`;

type Tools = Pick<PythonTools, "runExternalPythonJson" | "prepare">;

export function serialToolsHandlers({ runExternalPythonJson, prepare }: Tools) {
  const tool =
    <Result>(module: string, name: string, timeoutMs: number) =>
    (_context: unknown, text: unknown) =>
      runExternalPythonJson<Result>(snippet(module, name), typeof text === "string" ? text : "", timeoutMs);
  return handlersOf(serialToolsOperations, {
    serialToolsConvert: tool<SerialConvertResult>("external_serial_tools", "convert_serial_tool", 15_000),
    validatorBasic: tool<ValidatorResult>("external_validator", "validate_basic_input", 20_000),
    validatorBulk: tool<ValidatorResult>("external_validator", "validate_bulk_input", 60_000),
    prepareItemTools: prepare,
  });
}
