export { savedDataHandlers } from "./saved_data_operations.ts";
