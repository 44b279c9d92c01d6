/**
 * The script within the package's executable, which finds the application beside it. It changes with Node.js alone, so
 * that an executable of one version can start the application of another.
 */

import { existsSync, realpathSync } from "node:fs";
import { runMain } from "node:module";
import { dirname, join, resolve, sep } from "node:path";
import { pathToFileURL } from "node:url";
import { constants, Script } from "node:vm";
import { showErrorBox } from "../../desktop/system/error_box.ts";
import { PRODUCT_NAME, shippedFolder } from "../../host/launch/product_identity.ts";
import { codeOf, messageOf } from "../../shared/errors.ts";

/** A script within an executable can't import files by itself. */
function importFile(path: string): Promise<unknown> {
  const load: (address: string) => Promise<unknown> = new Script("(address) => import(address)", {
    importModuleDynamically: constants.USE_MAIN_CONTEXT_DEFAULT_LOADER,
  }).runInThisContext();
  const { emitWarning } = process;
  // That Node.js has this for a short time only tells a player nothing.
  process.emitWarning = () => {};
  const loading = load(pathToFileURL(path).href);
  process.emitWarning = emitWarning;
  return loading;
}

async function start(): Promise<void> {
  const { execPath } = process;
  const [, , ...args] = process.argv;
  const shipped = shippedFolder(execPath);
  if (!shipped) {
    throw new Error(
      "Its files are missing. Unpack the whole archive, and start it in the folder that you get.",
    );
  }
  // A terminal that has come in a single file gives its own to all that is started there.
  if (process.env.APPDIR !== dirname(execPath)) delete process.env.APPIMAGE;
  // It also runs our own tools and the publisher's, and nobody else's. What asks for them knows where a link to this
  // folder leads.
  const [script = ""] = args;
  const isIn = (folder: string): boolean =>
    existsSync(script) && realpathSync(script).startsWith(join(realpathSync(shipped), folder) + sep);
  const isOwnTool = isIn("dist");
  const isPublishersTool = isIn("app/resources/external_app");
  process.argv =
    isOwnTool || isPublishersTool
      ? [execPath, resolve(script), ...args.slice(1)]
      : [execPath, execPath, ...args];
  if (isPublishersTool) runMain();
  else await importFile(isOwnTool ? resolve(script) : join(shipped, "dist", "main.js"));
}

start().catch(async (error) => {
  const problem = messageOf(error);
  // A virus scanner has taken one of ours, or the archive was not unpacked to its end.
  const isMissing = /^(ENOENT|ERR_MODULE_NOT_FOUND)$/.test(codeOf(error));
  const isOurFile = isMissing && problem.includes(dirname(process.execPath));
  const advice = "Some of its files are missing. Install it again, or unpack the whole archive once more.";
  await showErrorBox(PRODUCT_NAME, isOurFile ? `${advice} (${problem})` : problem);
  process.exit(1);
});
