export { serialToolsHandlers } from "./serial_tools_operations.ts";
