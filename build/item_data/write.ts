/** Run it after a change in this folder: `node --import tsx build/item_data/write.ts`. */

import { writeResources } from "../write_resources.ts";
import { itemDataFiles } from "./files.ts";

writeResources(itemDataFiles);
