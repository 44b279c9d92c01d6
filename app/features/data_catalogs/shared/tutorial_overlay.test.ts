import assert from "node:assert/strict";
import { test } from "node:test";
import { applyTutorialCopyOverlay } from "./tutorial_overlay.ts";

test("downloaded words change the titles and texts of steps, and nothing else", () => {
  const tours = {
    main: [
      { title: "Hello", body: "Old", target: "#a" },
      { title: "Second", body: "Old", target: "#b" },
    ],
  };
  const applied = applyTutorialCopyOverlay(tours, {
    tours: {
      "workspace-main": [
        { index: 0, title: "Welcome to ZORV", body: "New", target: "#evil" },
        { index: "1", title: "  ", body: "New" },
        ...[{ index: 1.5 }, { index: -1 }, { index: 2 }, {}].map((place) => ({ ...place, title: "Lost" })),
      ],
      constructor: [{ index: 0, title: "Lost" }],
      other: "no list",
    },
  });
  assert.equal(applied, 3);
  assert.deepEqual(tours.main, [
    { title: "Welcome to Brassfern", body: "New", target: "#a" },
    { title: "Second", body: "New", target: "#b" },
  ]);
});
