/** Who listens to what. Each subscription returns its own undo, even where one function subscribes twice. */
export function createListeners<Topic, Message = void>() {
  const all = new Map<Topic, Set<(message: Message) => void>>();
  return {
    on(topic: Topic, listener: (message: Message) => void): () => void {
      const own = (message: Message) => listener(message);
      const those = all.get(topic) ?? new Set();
      all.set(topic, those);
      those.add(own);
      return () => void those.delete(own);
    },
    tell(topic: Topic, message: Message): void {
      for (const listener of [...(all.get(topic) ?? [])]) listener(message);
    },
  };
}
