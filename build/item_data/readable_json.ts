const LINE_WIDTH = 120;

/** What fits on a line stays on one; all else has a line for each member. */
export function readableJson(value: unknown, indent = ""): string {
  const onOneLine = JSON.stringify(value);
  if (typeof value !== "object" || value === null || indent.length + onOneLine.length <= LINE_WIDTH) {
    return onOneLine;
  }
  const within = `${indent} `;
  const [open, close] = Array.isArray(value) ? "[]" : "{}";
  const members = Object.entries(value).map(([key, member]) => {
    const text = readableJson(member, within);
    return Array.isArray(value) ? text : `${JSON.stringify(key)}: ${text}`;
  });
  return `${open}\n${within}${members.join(`,\n${within}`)}\n${indent}${close}`;
}
