import { randomUUID } from "node:crypto";
import type { HostCallContext } from "../../../host/operation_registry.ts";
import { ChangeRefused } from "../../../host/profile_stores/json_store.ts";
import { messageOf } from "../../../shared/errors.ts";
import { recordOf } from "../../../shared/loose_values.ts";
import { bookmarksOperations } from "../../saved_items/host/index.ts";
import type { SerialBookmark, SerialBookmarksFile } from "../../saved_items/shared/index.ts";
import type {
  CommunityFolderPresentation,
  CommunityFolderReply,
  CommunityPayload,
} from "../shared/community_calls.ts";
import { importFolder } from "../shared/community_folder_contract.ts";
import type { CommunityClient } from "./community_client.ts";

/** The item as the library shows it. */
function presented(item: SerialBookmark, shown: CommunityFolderPresentation | null): SerialBookmark {
  if (!shown) return item;
  const { title, title_source, image_url, image_source, serial_hash } = shown;
  return {
    ...item,
    name: title,
    source_name: item.name,
    name_source: title_source,
    ...(image_url && { image_url, image_source, image_serial_hash: serial_hash }),
  };
}

function withFolder(
  stored: SerialBookmarksFile,
  { folder, presentations }: CommunityFolderReply,
  requestedName?: string,
) {
  const merged = importFolder(folder, stored, () => `bm_${randomUUID()}`, requestedName ?? "");
  const first = stored.bookmarks.length;
  const bookmarks = merged.bookmarks.map((item, place) =>
    presented(item, presentations[place - first] ?? null),
  );
  return { ...merged, bookmarks };
}

/** Adds a folder of the library to the saved items. It comes from the library itself, and never from who asks for it. */
export async function importCommunityFolder(
  profile: string,
  { dispatch, takeFresh }: CommunityClient,
  context: HostCallContext,
  payload: CommunityPayload<"import">,
) {
  const { id, digest, destination: requestedName } = recordOf(payload);
  const found = takeFresh(id) ?? (await dispatch("get", { id }));
  if (found.digest !== digest) throw new Error("The folder changed. Preview it again before importing.");

  let destination = "";
  const reply = await bookmarksOperations(profile).change(context, (stored, warnings) => {
    if (warnings.length) {
      throw new ChangeRefused(
        "Your bookmarks need review before a community import. Existing data was not changed.",
      );
    }
    try {
      const { destination: made, ...list } = withFolder(stored, found, requestedName);
      destination = made;
      return list;
    } catch (error) {
      throw new ChangeRefused(messageOf(error));
    }
  });
  return reply.ok ? { ...reply, destination, imported: found.folder.items.length } : reply;
}
