/** Works each answer out when it is first asked for, and keeps it. */
export function remembered<Key, Answer>(workOut: (key: Key) => Answer): (key: Key) => Answer {
  const known = new Map<Key, Answer>();
  return (key) => {
    const answer = known.get(key) ?? workOut(key);
    known.set(key, answer);
    return answer;
  };
}
