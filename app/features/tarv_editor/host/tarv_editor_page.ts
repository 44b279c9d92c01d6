/**
 * Whether a reply is the editor's page. Another program may have taken its port; the phone's gateway, for one, answers
 * with JSON.
 */
export function looksLikeEditorHtml(body: string, contentType: string): boolean {
  const type = contentType.toLowerCase();
  const start = body.replace(/^\uFEFF/, "").trimStart();
  if (type.includes("json") || /^[{[]/.test(start)) return false;
  return type.includes("html") || start.startsWith("<");
}
