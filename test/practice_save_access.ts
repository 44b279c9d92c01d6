import { after } from "node:test";
import { createSaveAccess, type SaveAccess } from "../app/features/mission_replay/host/save_access.ts";
import { createSaveHelper } from "../app/features/mission_replay/host/save_helper.ts";
import { decryptSave, encryptSave } from "../app/features/save_files/host/index.ts";
import { createPythonTools } from "../app/host/python/python_tools.ts";

const python = createPythonTools({ packaged: false, resources: ".", toolFolder: "app/python" });
after(python.stop);

/** As the application reads and edits the saves below a folder, without a thread for each. */
export const practiceSaveAccess = (saveRoot: string, whileDecrypting = () => {}): SaveAccess =>
  createSaveAccess({
    saveRoot,
    helper: createSaveHelper(python),
    async decrypt(save, account) {
      whileDecrypting();
      return new TextDecoder().decode(decryptSave(save, account));
    },
    encrypt: async (yaml, account) => encryptSave(yaml, account),
  });
