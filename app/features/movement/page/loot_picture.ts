/** The ground around the player, and what of its loot the distance reaches. */

import { html, render, svg } from "lit-html";

/** Where the player stands. The ground is seen from above at a slant: what lies behind him is nearer in the picture. */
const HERE = { x: 190, y: 176, slant: 0.46 };

/** From the back to the front. */
const LOOT = [
  "137,124 80,132 233,141 145,148 294,149 86,149 45,154 310,156 339,156 281,157 258,158 169,160",
  "120,166 84,169 20,174 319,176 124,184 170,188 154,195 97,195 220,196 270,198 282,199 166,203",
  "104,211 240,212 222,212 86,212 186,214 143,215 198,216 205,233 176,234 267,234 206,253",
].flatMap((row) =>
  row.split(" ").map((at) => {
    const [x = 0, y = 0] = at.split(",").map(Number);
    return { x, y };
  }),
);

/** In the picture. The shortest distance is still wider than the player. */
const reachOf = (metres: number): number => 22 + metres * 0.37;

function piece(x: number, y: number, reach: number) {
  const isReached = Math.hypot(x - HERE.x, (y - HERE.y) / HERE.slant) <= reach;
  return svg`<g class=${isReached ? "reached" : ""} transform="translate(${x} ${y})">
    <path class="ray" fill="url(#lootRay)" d="M-2.6-46h5.2L3.4 0h-6.8z"/>
    <path d="M0-8l5 4.6L0 1l-5-4.6z"/><path class="bright" d="M0-8l5 4.6L0-3.4z"/>
  </g>`;
}

const BODY = svg`<circle cy="-38" r="5.4" fill="currentcolor" stroke="none"/><path stroke-width="9" d="M0-28V-16"/>
  <path stroke-width="4.4" d="M-4-29L-8-20L-7-13M4-29L8-20L7-13"/><path stroke-width="5.6" d="M-2-13L-4 0M2-13L4 0"/>`;

/** Without a distance, all of it is reached. */
export function drawLootPicture(place: HTMLElement, metres: number | undefined): void {
  const reach = metres === undefined ? Number.POSITIVE_INFINITY : reachOf(metres);
  const pieces = (isMeant: (y: number) => boolean) =>
    LOOT.filter(({ y }) => isMeant(y)).map(({ x, y }) => piece(x, y, reach));
  const { x, y, slant } = HERE;
  const shown = Math.min(reach, 400);
  render(
    html`<svg viewBox="0 0 380 300" preserveAspectRatio="xMidYMid slice">
      <defs>
        <radialGradient id="lootLight"><stop stop-color="#f0b95a" stop-opacity=".42"/><stop offset="1" stop-color="#d8a446" stop-opacity=".1"/></radialGradient>
        <linearGradient id="lootRay" x2="0" y2="1"><stop stop-color="#f0c267" stop-opacity="0"/><stop offset="1" stop-color="#f0c267" stop-opacity=".8"/></linearGradient>
      </defs>
      <image href="/art/field.svg" width="380" height="300"/>
      <ellipse cx=${x} cy=${y} rx=${shown} ry=${shown * slant} fill="url(#lootLight)" stroke="#d8a446" stroke-width="2"/>
      ${pieces((at) => at < y)}
      <g transform="translate(${x} ${y})" fill="none" stroke="currentcolor" stroke-linecap="round" stroke-linejoin="round">
        <g color="#f0c267" transform="translate(1.8 -.8)">${BODY}</g><g color="#0d1424">${BODY}</g>
      </g>
      ${pieces((at) => at >= y)}
    </svg>`,
    place,
  );
}
