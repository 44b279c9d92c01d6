import assert from "node:assert/strict";
import { test } from "node:test";
import { pictureOn } from "./picture_sites.ts";

const sites = {
  codeSite: "https://codes.test",
  rollSite: "https://rolls.test",
  communityLibrary: "https://library.test",
};

test("pictures come from where their site keeps them, and never in the open", () => {
  const cases: [site: keyof typeof sites, address: unknown, isRight: boolean][] = [
    ["codeSite", "https://codes.test/QEB/one.png", true],
    ["codeSite", "https://codes.test/QEB/../elsewhere.png", false],
    ["codeSite", "http://codes.test/QEB/one.png", false],
    ["codeSite", "https://codes.test.example/QEB/one.png", false],
    ["rollSite", "https://rolls.test/any/one.png", true],
    ["rollSite", "https://somebody@rolls.test/one.png", false],
    ["rollSite", "https://rolls.test:444/one.png", false],
    ["communityLibrary", "https://library.test/images/0aF-9", true],
    ["communityLibrary", "https://library.test/images/", false],
    ["communityLibrary", "https://library.test/images/one.png", false],
    ["communityLibrary", "data:image/png;base64,AAAA", false],
    ["rollSite", undefined, false],
  ];
  for (const [site, address, isRight] of cases) {
    assert.equal(pictureOn(site, address, sites), isRight ? address : undefined, String(address));
  }
});

test("pictures of a site on this computer come through our own window", () => {
  const tried = { ...sites, rollSite: "http://127.0.0.1:4100" };
  const shown = "https://rolls.zorv.localhost/one.png";
  assert.equal(pictureOn("rollSite", "http://127.0.0.1:4100/one.png", tried), shown);
  assert.equal(pictureOn("rollSite", shown, tried), shown);
  assert.equal(pictureOn("rollSite", "http://127.0.0.1:41001/one.png", tried), undefined);
  assert.equal(pictureOn("rollSite", shown, sites), undefined);
});
