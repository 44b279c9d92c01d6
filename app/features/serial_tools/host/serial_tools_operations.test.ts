import assert from "node:assert/strict";
import { resolve } from "node:path";
import { after, test } from "node:test";
import { createPythonTools } from "../../../host/python/python_tools.ts";
import { serialToolsHandlers } from "./serial_tools_operations.ts";

const folder = resolve("app/python");
const tools = createPythonTools({ toolFolder: folder, packaged: false, resources: folder });
after(tools.stop);

test("items are converted and checked by the tools, and what is no text is an empty one", async () => {
  const { serialToolsConvert, validatorBasic, validatorBulk } = serialToolsHandlers(tools);
  const page = { sender: { id: 1 } };
  const code = "@Ugr$ZCm/&tH!t{KgK/Shxu>k";
  const { ok, serialized } = await serialToolsConvert(page, code);
  assert.deepEqual([ok, serialized], [true, code]);
  assert.equal((await validatorBasic(page, code)).total, 1);
  assert.equal((await validatorBulk(page, `${code}\nZoë 🎮`)).results?.[1]?.status, "ERROR");
  assert.equal((await validatorBulk(page, { toString: 1 } as unknown as string)).total, 0);
});
