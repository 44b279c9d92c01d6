import assert from "node:assert/strict";
import { test } from "node:test";
import { forPageAndPhone, forPageOnly, narrowedForPhone } from "../shared/page_api.ts";
import { createOperationRegistry, handlersOf } from "./operation_registry.ts";

test("each operation answers the page, and the phone by its own rule", async () => {
  const registry = createOperationRegistry();
  registry.registerDesktopHandlers(
    handlersOf(
      {
        greet: forPageAndPhone<[name: string], string>(),
        read: narrowedForPhone<[path: string], string>(),
        reset: forPageOnly<[], string>(),
      },
      {
        greet: ({ sender }, name) => `${sender.id} greets ${name}`,
        read: { page: (_, path) => path, phone: () => "only this" },
        reset: async () => "done",
      },
    ),
  );

  assert.deepEqual(registry.methods(), ["greet", "read", "reset"]);
  assert.deepEqual(registry.phoneMethods(), ["greet", "read"]);
  assert.equal(await registry.callFromPage(1, "greet", ["Bob"]), "1 greets Bob");
  assert.equal(registry.callFromPhone("a1", "greet", ["Bob"]), "mobile:a1 greets Bob");
  assert.equal(await registry.callFromPage(1, "read", ["/any"]), "/any");
  assert.equal(registry.callFromPhone("a1", "read", ["/any"]), "only this");
  assert.equal(await registry.callFromPage(1, "reset", []), "done");
  for (const name of ["reset", "toString", "nothing"]) {
    assert.throws(() => registry.callFromPhone("a1", name, []), { message: "Unknown desktop tool" });
  }
});
