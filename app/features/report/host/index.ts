export { reportHandlers } from "./report_operations.ts";
