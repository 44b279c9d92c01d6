import { workspaceEnabled } from "../workspace/workspace.ts";

/** Open where there is room for it; in between, the user folds it as they like. The workspace keeps it folded. */
export function wireSupportPanel(): void {
  const panel = document.querySelector<HTMLDetailsElement>(".support-panel");
  const narrow = matchMedia("(max-width: 1180px)");
  const fit = () => {
    if (panel) panel.open = !workspaceEnabled && !narrow.matches;
  };
  narrow.addEventListener("change", fit);
  fit();
}
