/**
 * Starts the practice game and the practice services, and opens the application on it, with a profile of its own.
 * With `--slow` every command takes as long as on a busy machine. With `--update` there is a newer release of the
 * application. With `--playing` the game also counts as running, so that nothing can be installed into its folder. The
 * application gets all other arguments.
 */

import { resolve } from "node:path";
import { findBrowser } from "../app/desktop/system/find_browser.ts";
import { BRIDGE_HOST } from "../app/shared/bridge.ts";
import { runNode } from "../build/run_node.ts";
import { version } from "../package.json";
import { sdkLogBeside, startPracticeGame } from "./game.ts";
import { startPlaying, writeGameFolder } from "./game_folder.ts";
import { writePracticeSaves } from "./saves.ts";
import { startCodeSite } from "./services/code_site.ts";
import { startCommunityLibrary } from "./services/community_library.ts";
import { startDownloadServer } from "./services/download_server.ts";
import { startRelay } from "./services/relay.ts";
import { startReportInbox } from "./services/report_inbox.ts";
import { startRollSite } from "./services/roll_site.ts";
import { sharedFolders } from "./services/shared_folders.ts";

const SLOW = "--slow";
const UPDATE = "--update";
const SLOW_MS = 300;
const PLAYING = "--playing";
const OWN = [SLOW, UPDATE, PLAYING];
const args = process.argv.slice(2);

const home = resolve(".practice");
const endpointFile = resolve(home, "ZORV", "bridge-endpoint.json");
const documents = resolve(home, "Documents");
const saves = await writePracticeSaves(documents);
const game = await startPracticeGame({ endpointFile, saves });
if (args.includes(SLOW)) game.answerAfter(SLOW_MS);
const party = game.state.players.map(({ name }) => name).join(", ");
process.stdout.write(`Practice game at http://${BRIDGE_HOST}:${game.port} with ${party}.\n`);
const gameRoot = await writeGameFolder(home);
const stopPlaying = args.includes(PLAYING) ? await startPlaying(gameRoot) : () => {};
process.stdout.write(`Game folder to install into: ${gameRoot}\n`);
process.stdout.write(`Save to import items from: ${saves.text}\n`);
process.stdout.write(`Encrypted save, of the account ${saves.account}: ${saves.bob}\n`);

const inbox = await startReportInbox((report) => {
  const what = "action" in report ? `${report.action}: ${report.message.split("\n")[0]}` : report.occurredAt;
  process.stdout.write(`Failure report: ${report.kind}, ${what}\n`);
});

const library = await startCommunityLibrary({
  folders: sharedFolders(),
  file: resolve(home, "community-library.json"),
});
process.stdout.write(`Community library at ${library.address}; its portal reviews what you submit.\n`);

const codeSite = await startCodeSite({
  file: resolve(home, "submitted-codes.json"),
  received: ({ fields: { name, creator, listing } }) =>
    process.stdout.write(`Code submitted: ${name} by ${creator}, for ${listing}\n`),
});
process.stdout.write(`Code site at ${codeSite.address}\n`);

const rollSite = await startRollSite();

const relay = await startRelay();
process.stdout.write(`Relay for phones that are away from home at ${relay.address}\n`);

const downloads = await startDownloadServer();
await downloads.release(
  args.includes(UPDATE) ? version.replace(/\d+$/, (patch) => `${+patch + 1}`) : version,
);
process.stdout.write(`Download server with ${downloads.files.size} data catalogs at ${downloads.address}\n`);

process.exitCode = await runNode(
  ["--enable-source-maps", "dist/main.js", ...args.filter((arg) => !OWN.includes(arg))],
  {
    ...process.env,
    XDG_CONFIG_HOME: home,
    APPDATA: home,
    LOCALAPPDATA: home,
    ZORV_DOCUMENTS: documents,
    // On Windows it may be installed in a folder that we have just moved.
    ZORV_BROWSER: findBrowser(),
    ZORV_FAILURE_REPORTS_URL: inbox.address,
    ZORV_COMMUNITY_LIBRARY_URL: library.address,
    ZORV_DOWNLOADS_URL: downloads.address,
    ZORV_CODE_SITE_URL: codeSite.address,
    ZORV_ROLL_SITE_URL: rollSite.address,
    ZORV_RELAY_URL: relay.address,
    ZORV_SAVE_ROOT: saves.root,
    ZORV_UNREALSDK_LOG: sdkLogBeside(endpointFile),
    ZORV_KEYRING_FILE: resolve(home, "keyring.json"),
    // There the profile can be moved with the home folder alone.
    ...(process.platform === "darwin" && { HOME: home }),
  },
);
stopPlaying();
// The game goes last: the application takes leave of it.
await Promise.all([game, inbox, library, codeSite, rollSite, relay, downloads].map(({ stop }) => stop()));
