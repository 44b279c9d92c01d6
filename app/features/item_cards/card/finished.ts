/** When a card is ready to be looked at, and what it lacks. */

export async function missingFonts(): Promise<string[]> {
  await document.fonts.ready;
  return [...document.fonts]
    .filter(({ status }) => status === "error")
    .map(({ family }) => `Font failed: ${family.replaceAll('"', "")}`);
}

const ADDRESS = /url\("((?:[^"\\]|\\.)*)"\)/g;

/** They stay, so that the next card has them at once. */
const loaded = new Map<string, HTMLImageElement>();

async function loads(address: string): Promise<boolean> {
  if (loaded.has(address)) return true;
  const picture = new Image();
  // Not `decode`: it waits for as long as nobody looks at the window.
  const isThere = await new Promise<boolean>((resolve) => {
    picture.onload = () => resolve(true);
    picture.onerror = () => resolve(false);
    picture.src = address;
  });
  if (isThere) loaded.set(address, picture);
  return isThere;
}

/** Waits for every picture that a style of the card names. */
export async function missingPictures(host: Element): Promise<string[]> {
  const addresses = new Set<string>();
  for (const element of host.querySelectorAll("*")) {
    const { backgroundImage, borderImageSource } = getComputedStyle(element);
    for (const [, address = ""] of `${backgroundImage} ${borderImageSource}`.matchAll(ADDRESS)) {
      addresses.add(address);
    }
  }
  const all = [...addresses];
  const found = await Promise.all(all.map(loads));
  return all.filter((_, index) => !found[index]).map((address) => `Image failed: ${address}`);
}

/** A frame of the page that is out of sight is given no time to paint; its card is finished all the same. */
const OUT_OF_SIGHT_MS = 500;

/** Two frames: one to lay out, one to paint. */
export const settled = (): Promise<void> =>
  new Promise((resolve) => {
    requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
    setTimeout(resolve, OUT_OF_SIGHT_MS);
  });
