const PASSWORDS: readonly string[] = ["backpack_password", "bulk_loot_password"];

/** A copy of a reply that can be shown and logged: the game may repeat what was sent to it. */
export function withoutPasswords<Reply>(reply: Reply): Reply {
  if (typeof reply !== "object" || reply === null) return reply;
  if (Array.isArray(reply)) return reply.map(withoutPasswords) as Reply;
  const kept = Object.entries(reply).filter(([name]) => !PASSWORDS.includes(name));
  return Object.fromEntries(kept.map(([name, value]) => [name, withoutPasswords(value)])) as Reply;
}
