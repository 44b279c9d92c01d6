/**
 * Where the machine's rules forbid cookies, pages get no storage either: ours then lasts as long as the window, whose
 * name is all that one page hands on to the next.
 */
export function lendStorage(): void {
  try {
    sessionStorage.getItem("");
  } catch {
    const kept = new Map<string, string>(window.name.startsWith("[[") ? JSON.parse(window.name) : []);
    const keep = () => {
      window.name = JSON.stringify([...kept]);
    };
    const getItem = (key: string) => kept.get(key) ?? null;
    const setItem = (key: string, value: string) => {
      kept.set(key, value);
      keep();
    };
    const removeItem = (key: string) => {
      kept.delete(key);
      keep();
    };
    Object.defineProperty(window, "sessionStorage", { value: { getItem, setItem, removeItem } });
  }
}
