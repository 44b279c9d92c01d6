/** Run it after a change in this folder: `node --import tsx build/catalog_data/write.ts`. */

import { writeResources } from "../write_resources.ts";
import { catalogDataFiles } from "./files.ts";

writeResources(catalogDataFiles);
