import { testAnswersAt } from "./every_command.ts";

testAnswersAt(1280, 820, true);
