import assert from "node:assert/strict";
import { test } from "node:test";
import { temporaryFolder } from "../../../../../test/temporary_folder.ts";
import { recordOf } from "../../../../shared/loose_values.ts";
import {
  type CardCaptureResult,
  NATIVE_CARD_SCHEMA,
  type NativePreviewRecord,
} from "../../shared/card_pictures.ts";
import { createNativePreviewClient } from "./native_preview_client.ts";
import { createNativePreviews } from "./native_previews.ts";

const image = (layout: "expanded" | "compact"): CardCaptureResult => ({
  ok: true,
  base64: layout,
  width: 546,
  height: 800,
  cssWidth: 546,
  cssHeight: 800,
  layout,
  expandedSections: [],
  warnings: [],
});

const record = { schema: "", session: "", serial: "@Ua", renderRevision: "", widget: {} };
const newCard: NativePreviewRecord = { ...record, image: image("expanded"), cached: false };
const oldCard: NativePreviewRecord = { ...record, image: image("compact"), cached: true, offline: true };

/** A text is what goes wrong. */
function previewsWith({ check = "", build = "", hasOlder = true }) {
  const checks: string[] = [];
  const previews = createNativePreviews(
    {
      async connect() {
        checks.push(check);
        if (check) throw new Error(check);
        return { ok: true };
      },
      async get() {
        if (build) throw new Error(build);
        return newCard;
      },
      snapshot: async () => (hasOlder ? oldCard : undefined),
    },
    async (_widget, { layout } = {}) => image(layout === "compact" ? "compact" : "expanded"),
  );
  return { checks, ...previews };
}

const GUESTS = "Sorry: New game cards require a solo session.";
const GONE = "Game bridge unavailable: it has just ended.";

test("an earlier card is shown when there is no game, when it has guests, and when it ends meanwhile", async () => {
  const { image: _, ...oldData } = oldCard;
  for (const trouble of [{ check: "No game" }, { build: GUESTS }, { build: GONE }]) {
    const { resolvedNativePreview } = previewsWith(trouble);
    assert.deepEqual(await resolvedNativePreview("@Ua"), oldCard);
    assert.deepEqual(await resolvedNativePreview("@Ua", false), oldData);
    const reason = { message: Object.values(trouble)[0] };
    await assert.rejects(previewsWith({ ...trouble, hasOlder: false }).resolvedNativePreview("@Ua"), reason);
  }
  await assert.rejects(previewsWith({ build: "Broken" }).resolvedNativePreview("@Ua"), { message: "Broken" });
  const oldMod = previewsWith({ check: "Unknown action: native_card_preview_status", hasOlder: false });
  await assert.rejects(oldMod.resolvedNativePreview("@Ua"), { message: /^Update the game mod/ });
});

test("many cards share one look at the game, unless a new one is asked for", async () => {
  for (const check of ["", "No game"]) {
    const { checks, resolvedNativePreview, beginNativePreview } = previewsWith({ check });
    await Promise.all([resolvedNativePreview("@Ua"), resolvedNativePreview("@Ub")]);
    await resolvedNativePreview("@Uc");
    assert.equal(checks.length, 1);
    await beginNativePreview().catch(() => {});
    assert.equal(checks.length, 2);
  }
});

test("a card that waits for a look at the game waits for the newer one as well", async () => {
  const client = createNativePreviewClient({
    request: async () => ({ ok: true, enabled: true, schema: NATIVE_CARD_SCHEMA, session: "a".repeat(32) }),
    capture: async () => image("compact"),
    cacheDirectory: "",
    renderRevision: "1",
  });
  const get = async () => newCard;
  const previews = createNativePreviews({ ...client, get }, async () => image("compact"));
  const answers = [previews.resolvedNativePreview("@Ua"), previews.beginNativePreview()];
  await Promise.all([...answers, previews.beginNativePreview()]);
  assert.equal(await answers[0], newCard);
});

test("a game that is started anew meanwhile builds the card", async () => {
  const sessions = ["1".repeat(32), "2".repeat(32)];
  const client = createNativePreviewClient({
    async request({ payload }) {
      const { action, payload: asked } = recordOf(payload);
      const status = { ok: true, enabled: true, schema: NATIVE_CARD_SCHEMA, session: sessions[0] };
      if (action === "native_card_preview_status") return status;
      if (sessions.length > 1) {
        sessions.shift();
        await previews.beginNativePreview();
      }
      return { ...status, ...recordOf(asked), widget: {} };
    },
    capture: async () => image("compact"),
    cacheDirectory: temporaryFolder(),
    renderRevision: "1",
  });
  const previews = createNativePreviews(client, async () => image("compact"));
  assert.equal((await previews.resolvedNativePreview("@Ua")).session, sessions[0]);
  assert.equal(sessions.length, 1);
});

test("whoever has little room gets the compact card", async () => {
  const { nativeItemPreview } = previewsWith({});
  assert.equal((await nativeItemPreview("@Ua", true, "compact")).image?.layout, "compact");
  assert.equal((await nativeItemPreview("@Ua", true, "auto")).image?.layout, "expanded");
  await assert.rejects(nativeItemPreview("@Ua", true, "wide" as "auto"), {
    message: "Unsupported card layout",
  });
});
