export type { CardRecord } from "./card_record.ts";
export { partTokensIn } from "./item_text.ts";
