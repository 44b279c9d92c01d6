/** What a submission can't go without; the page says it before it sends, and the host before anything leaves. */

import type { SubmittedTexts } from "./submission.ts";

export const IMAGE_TYPES: readonly string[] = ["image/png", "image/jpeg", "image/webp"];
export const WRONG_IMAGE = "Image must be PNG, JPEG, or WebP.";

export function missingFrom(texts: SubmittedTexts, hasImage: boolean): string[] {
  const { name, creator, category, type, base85, deserialized } = texts;
  const has: Record<string, unknown> = {
    name,
    creator,
    type: type || !category,
    "base85 or deserialized": base85 || deserialized,
    image: hasImage,
  };
  return Object.keys(has).filter((field) => !has[field]);
}

export const requirement = (missing: readonly string[]): string =>
  `Required before submission: ${missing.join(", ")}.`;
