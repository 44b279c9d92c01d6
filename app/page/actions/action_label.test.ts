import assert from "node:assert/strict";
import { test } from "node:test";
import { titleCase, withoutSwitchState } from "./action_label.ts";

test("a command's name leaves out whether its switch is on", () => {
  const names = {
    "Infinite\n      Jump: Off": "Infinite Jump",
    "  Dash Hotkey :ON \n": "Dash Hotkey",
    "Game Ammo [ON]": "Game Ammo",
    "Game Ammo: On [off] ": "Game Ammo",
    "Turn Lights On": "Turn Lights On",
    "Fog: Offshore": "Fog: Offshore",
    "[ON] Air": "[ON] Air",
    ": Off": "",
  };
  for (const [text, name] of Object.entries(names)) assert.equal(withoutSwitchState(text), name, text);
});

test("a command without a name is called by its words", () => {
  const names = { give_serial_all: "Give Serial All", __max__SDU_: "Max SDU", "": "" };
  for (const [action, name] of Object.entries(names)) assert.equal(titleCase(action), name, action);
});
