import type { Rectangle } from "./geometry.ts";

export type WindowMode = "normal" | "minimized" | "maximized" | "fullscreen";

export type WindowEvent =
  | "resize"
  | "move"
  | "maximize"
  | "unmaximize"
  | "enter-fullscreen"
  | "leave-fullscreen"
  /** The window has gone; what it last reported can still be read. */
  | "close";

/** The place of a window on the screen, as last reported, and how to change it. */
export interface WindowPlacement {
  isOpen(): boolean;
  mode(): WindowMode;
  bounds(): Rectangle;
  /** The last rectangle in which the window was neither maximised, minimised nor fullscreen. */
  normalBounds(): Rectangle;
  setBounds(bounds: Rectangle): Promise<void>;
  maximize(): Promise<void>;
  unmaximize(): Promise<void>;
  on(event: WindowEvent, listener: () => void): () => void;
}
