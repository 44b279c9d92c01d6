import { forPageAndPhone, type HostResult, type PageMethods } from "../../../shared/page_api.ts";

interface SavedReport extends HostResult {
  path?: string;
}

export const reportOperations = {
  /** Asks the user where to save a report of a problem. */
  saveReportFile: forPageAndPhone<[text: string], SavedReport>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof reportOperations> {}
}
