import { testAnswersAt } from "./every_command.ts";

testAnswersAt(900, 650);
