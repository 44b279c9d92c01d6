export { wireCatalogControls } from "./catalog_controls.ts";

/** The content of a data file that ships or was downloaded. Throws with what the user may read. */
export async function loadResourceJson(name: string): Promise<unknown> {
  const reply = await zorv.readResourceJson(name);
  if (!reply?.ok) throw new Error(reply?.message || `Failed to load ${name}`);
  return reply.data;
}
