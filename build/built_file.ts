/** A file for `dist`. */
export interface BuiltFile {
  path: string;
  contents: string | Uint8Array;
}
