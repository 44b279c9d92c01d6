/** Editors on Windows begin a file with a mark that JSON does not know. */
export const parseJsonText = (text: string): unknown => JSON.parse(text.replace(/^\uFEFF/, ""));
