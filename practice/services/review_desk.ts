/** The practice library's portal: here the player decides himself about what he has submitted. */

import type { CommunityFolder } from "../../app/features/community/shared/index.ts";

interface Waiting {
  id: string;
  folder: CommunityFolder;
}

/**
 * One pass over the text, so the ampersand of a new reference isn't escaped again: `<` becomes
 * `&#60;`.
 */
const safe = (text: string): string => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * A browser sends the name and value of the button that was pressed and leaves out the others, so
 * the name carries the decision and the value the id.
 */
const button = (action: string, label: string, id = ""): string =>
  `<button name="${action}" value="${id}">${label}</button>`;

/**
 * Each submission has a form of its own, so the note that is sent belongs to the folder whose
 * button was pressed.
 */
const submission = ({ id, folder }: Waiting): string => `<li>
  <h2>${safe(folder.title)}</h2>
  <p>${folder.items.length} items, submitted by ${safe(folder.creator)}</p>
  <p>${safe(folder.description)}</p>
  <form method="post"><input name="note" placeholder="A note for the submitter">
  ${button("approve", "Approve", id)} ${button("reject", "Send back", id)}</form>
</li>`;

/**
 * With nobody waiting, the joined list is an empty string, which is falsy, and the sentence takes
 * its place.
 */
export const reviewDesk = (waiting: readonly Waiting[]): string => `<!doctype html>
<meta charset="utf-8">
<title>Brassfern — Developer Portal</title>
<style>
  body { max-width: 720px; margin: 48px auto; padding: 0 24px; font: 14px/1.5 system-ui; color: #e8ecf5; background: #090d17 }
  ul { padding: 0; list-style: none }
  li { margin: 16px 0; padding: 16px; background: #101725; border: 1px solid #26324b }
  h2 { margin: 0; font-size: 16px }
  p { white-space: pre-line; color: #98a3bb }
  input, button { padding: 8px 12px; font: inherit; color: inherit; background: #182136; border: 1px solid #26324b }
</style>
<h1>Practice developer portal</h1>
<p>This is the library's side. What you submit waits here for your own decision.</p>
<ul>${waiting.map(submission).join("") || "<li>Nothing waits for a review.</li>"}</ul>
<h2>Things that go wrong</h2>
<form method="post">${button("lose", "Lose the reply to the next submission")}
${button("falsify", "Falsify the next folder that is opened")}</form>
`;
