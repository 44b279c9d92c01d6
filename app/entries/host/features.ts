/**
 * Who joins the host, and who needs whom. The way out is taken in the same order, and the user's files are listed in it.
 */

import { homedir } from "node:os";
import { codeSubmission } from "../../features/code_submission/host/index.ts";
import { community } from "../../features/community/host/index.ts";
import { dataCatalogs } from "../../features/data_catalogs/host/index.ts";
import { devSpawner } from "../../features/dev_spawner/host/index.ts";
import { failureReporting } from "../../features/failure_reporting/host/index.ts";
import { gameFiles } from "../../features/game_files/host/index.ts";
import { inventory } from "../../features/inventory/host/index.ts";
import { itemCards } from "../../features/item_cards/host/index.ts";
import { itemCatalog } from "../../features/item_catalog/host/index.ts";
import { itemResolver } from "../../features/item_resolver/host/index.ts";
import { readReceipt } from "../../features/linux_setup/host/index.ts";
import { missionReplay } from "../../features/mission_replay/host/index.ts";
import { movement } from "../../features/movement/host/index.ts";
import { phone } from "../../features/phone/host/index.ts";
import { rarity } from "../../features/rarity/host/index.ts";
import { report } from "../../features/report/host/index.ts";
import { findGameCodec } from "../../features/save_files/host/index.ts";
import { savedData } from "../../features/saved_data/host/index.ts";
import { savedItems } from "../../features/saved_items/host/index.ts";
import { serialTools } from "../../features/serial_tools/host/index.ts";
import { tarvEditor } from "../../features/tarv_editor/host/index.ts";
import { tours } from "../../features/tours/host/index.ts";
import { travel } from "../../features/travel/host/index.ts";
import { updates } from "../../features/updates/host/index.ts";
import type { HostCore } from "../../host/core.ts";
import type { HostFeature } from "../../host/host_feature.ts";
import { windowStateFile } from "../../host/window/window_state.ts";

export function joinFeatures(core: HostCore): readonly HostFeature[] {
  findGameCodec(core);
  const game = gameFiles(core, {
    setupReceipt: () => readReceipt(homedir()),
    inStep: (integration) => own.updateState({ integration }),
    dashboard: (dashboard) => own.updateState({ dashboard }),
  });
  const own = updates(core, game.gameSide);
  const resolver = itemResolver(core);
  // The catalogs, the codes in them and the pictures of these codes forget what another one has changed.
  const catalogs = dataCatalogs(core, {
    settleRolls: () => codes.settleRolls(),
    refreshed: () => cards.forgetPictures(),
    cleared() {
      codes.forget();
      cards.forgetPictures();
    },
  });
  const codes = itemCatalog(core, catalogs.places, () => cards.forgetPictures());
  const cards = itemCards(core, codes.publishedImages);
  const submission = codeSubmission(core, { ...resolver, ...cards });
  const editor = tarvEditor(core, resolver, game.gameSide.isBorderlandsRunning);
  const userFiles = () => [...features.flatMap(({ userFiles = [] }) => userFiles), windowStateFile];

  const features: readonly HostFeature[] = [
    failureReporting(core, game.sdkLog),
    own,
    game,
    serialTools(core),
    resolver,
    catalogs,
    codes,
    cards,
    savedItems(core, { ...resolver, ...codes }),
    community(core),
    submission,
    missionReplay(core),
    inventory(core),
    devSpawner(core),
    travel(core),
    movement(core),
    rarity(core),
    tours(core),
    savedData(core, userFiles, catalogs.places),
    editor,
    report(core),
    ...phone(core, editor, submission),
  ];
  return features;
}
