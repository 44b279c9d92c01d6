import { isAbsolute } from "node:path";
import { bl4ClientSaveFolderCandidates, firstExistingPath } from "../../save_files/host/index.ts";

interface SaveRootOptions {
  platform: NodeJS.Platform;
  env: Readonly<Record<string, string | undefined>>;
  documentsFolder(): Promise<string>;
}

/** The game's folder with the saves of all accounts. On Linux it lies within Proton, wherever that is. */
export async function replaySaveRoot({ platform, env, documentsFolder }: SaveRootOptions): Promise<string> {
  if (platform === "linux") {
    const { ZORV_SAVE_ROOT: root = "" } = env;
    if (isAbsolute(root)) return root;
    throw new Error(
      "Linux save replay needs ZORV_SAVE_ROOT set to the absolute Proton Borderlands 4 Saved/SaveGames folder. No host Documents folder is substituted.",
    );
  }
  const candidates = bl4ClientSaveFolderCandidates(await documentsFolder());
  const [usual = ""] = candidates;
  return (await firstExistingPath(candidates)) || usual;
}
