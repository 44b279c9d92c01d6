/** One part of an item, in its place among the others: the same part may occur twice. */
export interface ItemPart {
  /** As the parts map writes it, such as "VLA_SM.part_barrel_01". */
  name: string;
  /** The name's last piece in lower case. */
  key: string;
  /** The label of the table that it comes from, in lower case. */
  root: string;
}

type PartId = Pick<ItemPart, "key" | "root">;

/** Tables share the names of parts but not what the parts are: what is known of one stands below both names. */
export const scopedKey = ({ root, key }: PartId): string => `${root}::${key}`;

/** What is known of the part in its own table, or else of any part of that name. */
export const lookupPart = <Row>(index: ReadonlyMap<string, Row>, part: PartId): Row | undefined =>
  index.get(scopedKey(part)) ?? index.get(part.key);

export const leafPartName = (name: string): string => name.slice(name.lastIndexOf(".") + 1).trim();
