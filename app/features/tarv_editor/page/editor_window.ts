/** The page in the editor's frame, as far as it is still the editor: whatever else came there would get its rights. */

import { EDITOR_ORIGIN } from "../shared/editor_host.ts";
import type {
  EditorCodesRequest,
  EditorFileChanged,
  EditorLook,
  EditorReply,
  EditorView,
} from "../shared/editor_messages.ts";
import { editorFrame } from "./load_editor.ts";

export const isFromEditor = ({ source, origin }: MessageEvent): boolean =>
  source !== null && source === editorFrame.contentWindow && origin === EDITOR_ORIGIN;

export const tellEditor = (
  message: EditorReply | EditorCodesRequest | EditorFileChanged | EditorView | EditorLook,
): void => editorFrame.contentWindow?.postMessage(message, EDITOR_ORIGIN);
