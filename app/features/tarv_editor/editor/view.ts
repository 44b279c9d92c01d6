import { redraw } from "./redraw.ts";

export type ViewName = "save" | "build";

/** What the page shows. */
export const view = { name: "save" as ViewName };

export function show(name: ViewName): void {
  view.name = name;
  redraw();
}
