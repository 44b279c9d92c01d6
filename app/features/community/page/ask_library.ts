import type { CommunityFolderCall, CommunityPayload, CommunityReply } from "../shared/index.ts";

/** Whatever keeps the library from answering is thrown as a sentence for the player. */
export async function askLibrary<Name extends CommunityFolderCall>(
  operation: Name,
  payload?: CommunityPayload<Name>,
): Promise<CommunityReply<Name>> {
  const reply = await zorv.communityFolders(operation, payload);
  if (reply.ok) return reply as CommunityReply<Name>;
  throw new Error(reply.message || "The online library is unavailable.");
}
