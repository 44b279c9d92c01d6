export { CODEC_FAILED, CodecError, findGameCodec, hasGameCodec, SAVE_JOB_MS } from "./game_codec.ts";
export {
  readSaveFilePayload,
  SAVE_MAX_BYTES,
  type SaveFilePayload,
  tellTooLarge,
} from "./read_save_file.ts";
export { makeSave, openSave, saveProblem } from "./save_codec.ts";
export {
  accountIdOf,
  allowedSaveExtension,
  bl4ClientSaveFolderCandidates,
  firstExistingPath,
  normalizePathValue,
  steamIdFromSavePath,
} from "./save_paths.ts";
export { decryptSave, encryptSave } from "./sealed_save.ts";
