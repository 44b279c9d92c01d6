export {
  readSaveFilePayload,
  SAVE_MAX_BYTES,
  type SaveFilePayload,
  tellTooLarge,
} from "./read_save_file.ts";
export { decryptSave, encryptSave, saveProblem } from "./save_codec.ts";
export {
  accountIdOf,
  allowedSaveExtension,
  bl4ClientSaveFolderCandidates,
  firstExistingPath,
  normalizePathValue,
  steamIdFromSavePath,
} from "./save_paths.ts";
