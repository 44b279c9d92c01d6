export { readReceipt } from "./install_receipt.ts";
