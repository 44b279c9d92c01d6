import { forPageAndPhone, forPageOnly, type PageMethods } from "../../../shared/page_api.ts";

export interface SerialConvertResult {
  /** Older tools say it as a text: "true" in any letter case. */
  ok?: boolean | string;
  deserialized?: string;
  breakdown?: string;
  /** What older tools give for the breakdown. */
  parts_breakdown?: string;
  serialized?: string;
  message?: string;
}

interface SerialVerdict {
  /** "LEGIT" for an item that passed, "ERROR" for one that could not be examined; all else is a failed check. */
  status?: string;
  message?: string;
}

export interface ValidatorResult {
  ok?: boolean;
  /** How many items were examined. */
  total?: number;
  results?: SerialVerdict[];
  /** The verdict on them all. */
  status?: string;
  /** One line for a status line. */
  summary?: string;
  /** The whole report. */
  output?: string;
  message?: string;
  /** Our own validator knows no more than an item's form; the publisher's says all that there is to say. */
  form_only?: boolean;
}

export const serialToolsOperations = {
  /** Turns an item code into its text, or such a text into the code. */
  serialToolsConvert: forPageAndPhone<[text: string], SerialConvertResult>(),
  validatorBasic: forPageAndPhone<[text: string], ValidatorResult>(),
  /** Takes one item a line. */
  validatorBulk: forPageAndPhone<[text: string], ValidatorResult>(),
  /** Has them start, so that the first question need not wait for that. */
  prepareItemTools: forPageOnly<[], void>(),
};

declare global {
  interface ZorvApi extends PageMethods<typeof serialToolsOperations> {}
}
