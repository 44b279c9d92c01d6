import type { PageFeature } from "../../../page/page_feature.ts";
import { wireConverter } from "./converter.ts";
import { wireValidator } from "./validator.ts";

export { openInSerialTools } from "./converter.ts";

export const serialTools: PageFeature = {
  name: "serial tools",
  wire() {
    wireConverter();
    wireValidator();
  },
};
