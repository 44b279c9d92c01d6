/** The page in the editor's frame, as far as it is still the editor: whatever else came there would get its rights. */

import type {
  EditorCodesRequest,
  EditorFileChanged,
  EditorLook,
  EditorReply,
  EditorView,
} from "../shared/editor_messages.ts";
import { editorFrame, editorOrigin } from "./load_editor.ts";

export const isFromEditor = ({ source, origin }: MessageEvent): boolean =>
  source !== null && source === editorFrame.contentWindow && origin === editorOrigin;

export const tellEditor = (
  message: EditorReply | EditorCodesRequest | EditorFileChanged | EditorView | EditorLook,
): void => editorFrame.contentWindow?.postMessage(message, editorOrigin);
