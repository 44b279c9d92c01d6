import type { PythonTools } from "../../../host/python/python_tools.ts";
import type { SaveTools } from "./save_access.ts";

const LIMIT_MS = 30_000;
const ASK = `import json, sys
from mission_save_replay import dispatch
print(json.dumps(dispatch(json.load(sys.stdin))))`;

/** Reads and changes the text of a save. */
export const createSaveHelper =
  ({ runExternalPythonJson }: Pick<PythonTools, "runExternalPythonJson">): SaveTools["helper"] =>
  (request) =>
    runExternalPythonJson(ASK, JSON.stringify(request), LIMIT_MS);
