/** The game builds no card for now, whatever the item. */
export class CardsRefused extends Error {}
