import { html, svg } from "lit-html";

/** Drawn with lines on a field of 24 × 24. */
const icons = {
  home: svg`<path d="M4 11l8-7 8 7v9h-5v-6H9v6H4z"/>`,
  back: svg`<path d="M14 6l-6 6 6 6"/>`,
  party: svg`<circle cx="9" cy="8" r="3.2"/><path d="M3 20c0-3.6 2.7-6 6-6s6 2.4 6 6M16 5.2a3 3 0 010 5.6M17.5 14.4c2.1.8 3.5 2.8 3.5 5.6"/>`,
  progress: svg`<path d="M4 19l5-6 4 3 7-10M15 6h5v5"/>`,
  items: svg`<path d="M12 3l8 4.5v9L12 21l-8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9"/>`,
  combat: svg`<path d="M12 3l7 3v5c0 5-3 8-7 10-4-2-7-5-7-10V6z"/>`,
  world: svg`<circle cx="12" cy="12" r="8.5"/><path d="M15.5 8.5l-2 5-5 2 2-5z"/>`,
  spawning: svg`<path d="M12 4v4M12 16v4M4 12h4M16 12h4"/><circle cx="12" cy="12" r="3.5"/>`,
  boss: svg`<path d="M5 18.5h14M5 15L3.5 7l5 3.5L12 5l3.5 5.5 5-3.5L19 15z"/>`,
  star: svg`<path d="M12 4l2.5 5.2 5.7.8-4.1 4 1 5.7-5.1-2.7-5.1 2.7 1-5.7-4.1-4 5.7-.8z"/>`,
  check: svg`<path d="M5 12.5l4.5 4.5L19 7.5"/>`,
  tools: svg`<path d="M5 7h9M18 7h1M5 17h1M10 17h9"/><circle cx="16" cy="7" r="2"/><circle cx="8" cy="17" r="2"/>`,
  grip: svg`<path d="M9 6h.01M15 6h.01M9 12h.01M15 12h.01M9 18h.01M15 18h.01"/>`,
  fold: svg`<path d="M7 10l5 5 5-5"/>`,
  close: svg`<path d="M7 7l10 10M17 7L7 17"/>`,
  pop: svg`<path d="M9 9h10v10H9zM5 15V5h10"/>`,
};

export type Icon = keyof typeof icons;

export const icon = (name: Icon) =>
  html`<svg class="icon" viewBox="0 0 24 24" aria-hidden="true">${icons[name]}</svg>`;
