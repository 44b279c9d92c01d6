import { mustWait, queueSettingsWrite } from "../files/write_queue.ts";
import { changeStore, type MakeChange, readStore, type StoreFormat } from "./json_store.ts";

/**
 * Reads and changes files in turn. Changes that wait one behind the other are written in one go: however many there are,
 * a quit, which waits only so long, has them in the file after two writes.
 */
export function changesInTurn<Data>(format: StoreFormat<Data>) {
  type Change = MakeChange<Data, unknown>;
  /** By the file: the last in its queue, which others may still join. */
  const open = new Map<string, ReturnType<typeof newGroup>>();

  function newGroup(path: string) {
    const changes: Change[] = [];
    const isJoined = mustWait(path);
    const written = queueSettingsWrite(path, () => {
      if (open.get(path) === group) open.delete(path);
      return changeStore(path, format, changes);
    });
    const group = { changes, written };
    if (isJoined) open.set(path, group);
    return group;
  }

  return {
    async change(path: string, make: Change) {
      const { changes, written } = open.get(path) ?? newGroup(path);
      const place = changes.push(make) - 1;
      const outcome = (await written)[place];
      if (outcome?.status !== "fulfilled") throw outcome?.reason;
      return outcome.value;
    },

    /** Finds what was asked for before, and nothing that comes later. */
    read(path: string) {
      open.delete(path);
      return queueSettingsWrite(path, () => readStore(path, format));
    },
  };
}
