/** A list of items from which the game drops some at random; as the data catalog describes it. */
export interface ItemPool {
  /** The game's name for it, by which commands mean it. */
  itempool?: string;
  category?: string;
  display_name?: string;
  /** Where there is no display name. */
  name?: string;
}
