import { randomBytes } from "node:crypto";
import { join } from "node:path";
import type { SecureStrings } from "../../../desktop/system/secure_strings.ts";
import { FileOutOfReach, readWholeText } from "../../../host/files/held_files.ts";
import { queueSettingsWrite } from "../../../host/files/write_queue.ts";
import { writeFileWhole } from "../../../host/files/write_whole.ts";
import { codeOf } from "../../../shared/errors.ts";
import type { CommunitySubmission } from "../shared/community_calls.ts";
import type { CommunityFolder } from "../shared/community_folder_contract.ts";

export interface OwnedSubmission extends CommunitySubmission {
  /** The key that opens it, sealed, in Base64. */
  secret: string;
  /** There until the library has said that it arrived. */
  folder?: CommunityFolder;
}

/** Which submissions are this user's, and the keys that prove it. */
export function createOwnershipFile(profile: string, { isAvailable, seal, unseal }: SecureStrings) {
  const path = join(profile, "community-folder-ownership.json");

  return {
    async read(): Promise<OwnedSubmission[]> {
      try {
        const { submissions } = JSON.parse(await readWholeText(path));
        if (Array.isArray(submissions)) return submissions;
      } catch (error) {
        if (codeOf(error) === "ENOENT") return [];
        if (error instanceof FileOutOfReach) throw error;
      }
      // Taken for empty, it would be written over, and the keys lost.
      throw new Error("Cannot read your saved submission keys. Restore the file before submitting again.");
    },
    write: (submissions: readonly OwnedSubmission[]) =>
      queueSettingsWrite(path, () => writeFileWhole(path, JSON.stringify({ submissions }))),

    async newSecret(): Promise<string> {
      if (!(await isAvailable())) {
        throw new Error("Windows secure storage is unavailable. Nothing was submitted.");
      }
      return (await seal(randomBytes(32).toString("hex"))).toString("base64");
    },
    keyOf: ({ secret }: OwnedSubmission) => unseal(Buffer.from(secret, "base64")),
  };
}
