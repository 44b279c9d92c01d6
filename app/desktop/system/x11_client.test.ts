import assert from "node:assert/strict";
import { test } from "node:test";
import { displayAddress, findCookie } from "./x11_client.ts";

test("a display's name tells where it listens", () => {
  const cases: [display: string, number: string, address: object][] = [
    [":0", "0", { path: "/tmp/.X11-unix/X0" }],
    ["unix:12.1", "12", { path: "/tmp/.X11-unix/X12" }],
    ["localhost:10.0", "10", { host: "localhost", port: 6010 }],
  ];
  for (const [display, number, address] of cases) {
    assert.deepEqual(displayAddress(display), { number, address });
  }
  for (const display of ["", "0", ":", ":x"]) assert.throws(() => displayAddress(display));
});

test("the cookie is the one for this display and machine", () => {
  const entry = (...fields: string[]) =>
    Buffer.concat([
      Buffer.from([1, 0]),
      ...fields.map((field) => Buffer.concat([Buffer.from([0, field.length]), Buffer.from(field)])),
    ]);
  const cookie = (host: string, number: string, data: string) =>
    entry(host, number, "MIT-MAGIC-COOKIE-1", data);
  const file = Buffer.concat([
    cookie("old-name", "0", "old"),
    entry("here", "0", "XDM-AUTHORIZATION-1", "other kind"),
    cookie("here", "1", "second display"),
    cookie("here", "0", "mine"),
    cookie("elsewhere", "", "any display"),
  ]);
  const cases: [file: Buffer, number: string, host: string, data: string][] = [
    [file, "0", "here", "mine"],
    [file, "1", "here", "second display"],
    [file, "0", "new-name", "old"],
    [file, "7", "here", "any display"],
    [Buffer.alloc(0), "0", "here", ""],
  ];
  for (const [bytes, number, host, data] of cases) {
    assert.equal(findCookie(bytes, number, host).toString(), data);
  }
});
