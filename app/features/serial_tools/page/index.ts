import type { PageFeature } from "../../../page/page_feature.ts";
import { wireConverter } from "./converter.ts";
import { wireValidator } from "./validator.ts";

export { convertedText, openInSerialTools } from "./converter.ts";
export { toolAnswer } from "./tool_answer.ts";

export const serialTools: PageFeature = {
  name: "serial tools",
  wire() {
    wireConverter();
    wireValidator();
  },
};
