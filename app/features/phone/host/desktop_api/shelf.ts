/** Nobody asks for it any more. */
export const FORGOTTEN_MS = 600_000;

/** What is kept for phones, each thing under an id of its phone's own making. */
export function createShelf<Thing>(now: () => number, mayGo: (thing: Thing) => boolean = () => true) {
  // A Map keeps the order in which keys were first put, and touch does not change it: "oldest"
  // means first stored, not longest unused.
  const places = new Map<string, { client: string; time: number; thing: Thing }>();
  // A phone's id has no colon, so two pairs cannot share a key.
  const keyOf = (client: string, id: string): string => `${client}:${id}`;

  return {
    size: (): number => places.size,
    /** The oldest first. */
    things: (): Thing[] => [...places.values()].map(({ thing }) => thing),
    find: (client: string, id: string): Thing | undefined => places.get(keyOf(client, id))?.thing,
    ofClient: (client: string): Thing[] =>
      [...places.values()].flatMap((place) => (place.client === client ? [place.thing] : [])),

    put(client: string, id: string, thing: Thing): Thing {
      places.set(keyOf(client, id), { client, time: now(), thing });
      return thing;
    },
    /** Somebody still needs it. */
    touch(client: string, id: string): void {
      const place = places.get(keyOf(client, id));
      if (place) place.time = now();
    },
    remove: (client: string, id: string): boolean => places.delete(keyOf(client, id)),
    // Removes at most this many, from the oldest on. Zero or less removes nothing: with 10
    // receipts of 512, jobs asks for 10 - 512 + 1 = -501.
    removeWhere(isMeant: (thing: Thing, client: string) => boolean, most = places.size): void {
      for (const [key, { client, thing }] of places) {
        if (most <= 0) return;
        if (!isMeant(thing, client)) continue;
        places.delete(key);
        most--;
      }
    },
    removeForgotten(): void {
      for (const [key, { time, thing }] of places) {
        // At exactly ten minutes a thing still stays. What mayGo holds back, such as a running
        // job, stays however old.
        if (now() - time > FORGOTTEN_MS && mayGo(thing)) places.delete(key);
      }
    },
  };
}
