import assert from "node:assert/strict";
import { truncateSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { startCodeSite } from "../../../../practice/services/code_site.ts";
import { startLoopbackServer } from "../../../../practice/services/loopback_server.ts";
import { temporaryFolder } from "../../../../test/temporary_folder.ts";
import type { CardRecord } from "../../item_resolver/shared/index.ts";
import type { QebSubmission } from "../shared/submission.ts";
import { codeSubmission } from "./index.ts";
import { type CardSources, prepareForPhone } from "./phone_submission.ts";
import { createCodeSender, readSiteReply } from "./submit_code.ts";

const site = await startCodeSite();
after(site.stop);
const folder = temporaryFolder();
const submit = createCodeSender(site.address);

const whole: QebSubmission = {
  listing: "Legit",
  name: "Thornwick",
  creator: "Zoë",
  base85: "@Uabc",
  imageBase64: btoa("picture"),
};

test("a code arrives with what is known of it, and its picture", async () => {
  const reply = await submit({ ...whole, listing: "MODDED ", category: "Vladof", type: "SMG", notes: " " });
  assert.deepEqual([reply.ok, reply.status, reply.message], [true, 200, "Submitted to QEB pending review."]);
  const [{ id = "", fields, image } = {}] = site.pending;
  assert.ok(reply.editUrl?.endsWith(id));
  assert.deepEqual(Object.entries(fields ?? {}), [
    ["action", "submit"],
    ["listing", "Modded"],
    ["dlc", "Base Game"],
    ["name", "Thornwick"],
    ["creator", "Zoë"],
    ["type", "SMG"],
    ["category", "Vladof"],
    ["base85", "@Uabc"],
  ]);
  assert.deepEqual(image, { name: "zorv-item-card.png", type: "image/png", base64: btoa("picture") });
});

test("what is incomplete, or has no usable picture, never leaves", async () => {
  const { length } = site.pending;
  const file = (name: string, contents = "picture") => {
    const path = join(folder, name);
    writeFileSync(path, contents);
    return path;
  };
  const large = file("large.png");
  truncateSync(large, 65 * 1024 * 1024);
  const from = (imagePath: string) => ({ imagePath, imageBase64: "" });
  const required = (fields: string) => `Required before submission: ${fields}.`;
  const cases: [QebSubmission, string][] = [
    [{ listing: "Both", name: "" }, required("listing (Legit or Modded)")],
    [{ name: " ", creator: "", imageBase64: "" }, required("name, creator, image")],
    [{ category: "Vladof", base85: "" }, required("type, base85 or deserialized")],
    [from(join(folder, "missing.png")), "Selected image file could not be read."],
    [from(folder), "Selected image path is not a file."],
    [from(large), "Choose an image smaller than 64 MB."],
    [from(file("moving.gif")), "Image must be PNG, JPEG, or WebP."],
    [{ imageBase64: "data:image/png;base64," }, "Item-card screenshot was empty."],
    [{ imageBase64: "<svg>" }, "Item-card screenshot could not be decoded."],
  ];
  for (const [change, message] of cases) {
    assert.deepEqual(await submit({ ...whole, ...change }), { ok: false, message });
  }
  assert.equal(site.pending.length, length);

  await submit({ ...whole, ...from(file("Photo.JPG")) });
  await submit({ ...whole, imageBase64: `data:image/webp;base64,${btoa("drawn")}`, imageType: "image/webp" });
  assert.deepEqual(
    site.pending.slice(length).map(({ image }) => image),
    [
      { name: "Photo.JPG", type: "image/jpeg", base64: btoa("picture") },
      { name: "zorv-item-card.png", type: "image/webp", base64: btoa("drawn") },
    ],
  );
});

test("only a clear yes is an acceptance", () => {
  const unconfirmed =
    "QEB did not confirm acceptance. Review the response before retrying to avoid a duplicate submission.";
  const cases: [status: number, text: string, ok: boolean, message: string][] = [
    [200, '{"success":true}', true, "Submitted to QEB pending review."],
    [201, '{"ok":true,"message":"Thanks!"}', true, "Thanks!"],
    [200, "", false, unconfirmed],
    [200, '{"success":"true"}', false, unconfirmed],
    [200, "[]", false, unconfirmed],
    [200, '{"success":true,"ok":false}', false, "QEB submission failed with HTTP 200."],
    [500, '{"ok":true}', false, "QEB submission failed with HTTP 500."],
    [500, '{"message":"Full."}', false, "Full."],
    [502, "<h1>Bad gateway</h1>", false, "<h1>Bad gateway</h1>"],
  ];
  for (const [status, text, ok, message] of cases) {
    const reply = readSiteReply(status, text);
    assert.deepEqual([reply.ok, reply.message, reply.rawText], [ok, message, text], text);
  }
});

test("a site that is silent, gone or moved is told of, and the code is sent once", async () => {
  const heard = site.answerNext("POST", "silence");
  const late = await createCodeSender(site.address, 1000)(whole);
  await heard;
  assert.equal(late.status, 0);
  assert.match(
    late.message,
    /^QEB submission failed: the site's answer has not arrived\. It may have your code/,
  );

  const broken = await startLoopbackServer((request, response) => {
    request.resume().on("end", () => response.write("{", () => response.destroy()));
  });
  assert.equal((await createCodeSender(broken.address)(whole)).message, late.message);
  await broken.stop();

  let requests = 0;
  const moved = await startLoopbackServer((request, response) => {
    requests++;
    request.resume();
    response.writeHead(307, { Location: site.address }).end();
  });
  const { message } = await createCodeSender(moved.address)(whole);
  assert.deepEqual([message, requests], ["QEB submission failed with HTTP 307.", 1]);
  await moved.stop();
  assert.match(
    (await createCodeSender(moved.address)(whole)).message,
    /^QEB submission failed: .*ECONNREFUSED/,
  );
});

const human = "13, 0, 1, 50| 2, 7|| {1} {2} {83}|";
const card = { display_name: "Thornwick", manufacturer: "Vladof", item_type: "SMG" } as CardRecord;
const row = { ok: true, serial: "@Uabc", human, card, message: "" };
const cards: CardSources = {
  resolveSerialCardPayload: async ({ serial } = {}) => ({
    ok: true,
    cards: [serial === "@Uabc" ? row : { ...row, ok: false, message: "Decode failed." }],
    message: "",
  }),
  captureNativeCard: () => Promise.reject(new Error("No browser.")),
};

test("the phone sends its own picture, never a file of this computer", async () => {
  const { handlers, submitQeb } = codeSubmission({ services: { codeSite: site.address } }, cards);
  const secret = join(folder, "secret.png");
  writeFileSync(secret, "secret");
  const context = { mobile: true as const, sender: { id: "mobile:1" } };
  const phone = handlers[0]?.submitQebCode.phone;
  assert.ok(phone);
  const reply = await phone(context, { ...whole, imagePath: secret, imageBase64: "" });
  assert.equal(reply.message, "Required before submission: image.");
  assert.ok((await phone(context, { ...whole, imagePath: secret, imageName: "x.png" })).ok);
  assert.deepEqual(site.pending.at(-1)?.image.name, "zorv-item-card.png");
  assert.equal(atob(site.pending.at(-1)?.image.base64 ?? ""), "picture");

  const large = { ...whole, name: "", imageBase64: "A".repeat(11 * 1024 * 1024 + 1) };
  assert.equal((await submitQeb(large)).message, "Choose an image smaller than 8 MB.");
});

test("the phone gets the fields of a code, with or without its picture", async () => {
  const prepare = prepareForPhone(cards);
  const prepared = await prepare({ serial: " @Uabc " });
  assert.ok(prepared.ok);
  const { fields, capture } = prepared;
  assert.deepEqual([prepared.serial, prepared.human], [row.serial, human]);
  assert.deepEqual([fields.category, fields.type, fields.dlc], ["Vladof", "SMG", "Stone Demon"]);
  assert.deepEqual(capture, { ok: false, message: "No browser." });
  for (const [request, message] of [
    [{}, "Enter one item code."],
    [{ serial: "x".repeat(20_001) }, "Enter one item code."],
    [{ serial: "@Uother" }, "Decode failed."],
  ] as const) {
    assert.deepEqual(await prepare(request), { ok: false, message });
  }
});
