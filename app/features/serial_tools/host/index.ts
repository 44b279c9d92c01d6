export { serialToolsHandlers } from "./serial_tools_handlers.ts";
