import { elementGroup } from "../elements.ts";
import { stateSlice } from "../state.ts";

const SAVE_AFTER_MS = 250;

const { appOpacity, appOpacityValue } = elementGroup({ appOpacity: "input", appOpacityValue: "output" });
const opacityState = stateSlice({ opacitySaveTimer: null as number | null });

/** A whole percentage that leaves the window visible. What is no number counts as opaque. */
export function clampOpacityPercent(value: unknown): number {
  const percent = Number(value);
  return Number.isFinite(percent) ? Math.max(35, Math.min(100, Math.round(percent))) : 100;
}

function setOpacityControl(value: unknown): number {
  const percent = clampOpacityPercent(value);
  appOpacity.value = String(percent);
  appOpacityValue.textContent = `${percent}%`;
  return percent;
}

export async function loadWindowSettings(): Promise<void> {
  const { ok, opacity } = await zorv.getWindowSettings();
  if (ok) setOpacityControl((opacity || 1) * 100);
}

function forgetSave(): void {
  clearTimeout(opacityState.opacitySaveTimer ?? undefined);
  opacityState.opacitySaveTimer = null;
}

function queueWindowOpacitySave(): void {
  forgetSave();
  setOpacityControl(appOpacity.value);
  opacityState.opacitySaveTimer = window.setTimeout(saveWindowOpacity, SAVE_AFTER_MS);
}

async function saveWindowOpacity(): Promise<void> {
  forgetSave();
  await zorv.setWindowOpacity(setOpacityControl(appOpacity.value) / 100);
}

export function wireWindowOpacity(): void {
  appOpacity.addEventListener("input", queueWindowOpacitySave);
  appOpacity.addEventListener("change", saveWindowOpacity);
}
