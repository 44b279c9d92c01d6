export { boostOutput } from "./boost_output.ts";
