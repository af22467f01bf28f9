// Changes the colours of a letterhead design, and finds colours that print badly or use much ink.
import type { LetterheadBackground, LetterheadDesign, LetterheadElement } from '@orvane/contracts';

type ColourSet = LetterheadBackground['colours'];
type OwnColours = Pick<ColourSet, 'strong' | 'soft' | 'paper'>;

/**
 * Dark teal, used with the teal colour set. If the user chooses another set, elements in this colour get the `strong` colour of
 * that set.
 */
export const TEAL_DEEP = '#074b4b';

export const SWATCHES = [
  { name: 'Ink', colour: '#161b1d' },
  { name: 'Grey', colour: '#555e62' },
  { name: 'Teal', colour: '#0b6b6b' },
  { name: 'Dark teal', colour: TEAL_DEEP },
  { name: 'Amber', colour: '#a14a00' },
  { name: 'Light grey', colour: '#c9cfcc' },
  { name: 'Pale teal', colour: '#e3f1f0' },
  { name: 'White', colour: '#ffffff' },
] as const;

/** Gives the design a new colour set. Elements in a colour of the old set get the matching new one; other colours stay. */
export function applyColourSet(design: LetterheadDesign, { set, strong, soft, paper }: ColourSet): LetterheadDesign {
  const old = design.background.colours;
  function swapped(colour: string): string {
    const was = colour.toLowerCase();
    if (was === old.strong.toLowerCase()) return strong;
    if (was === old.soft.toLowerCase()) return soft;
    return old.set === 'teal' && was === TEAL_DEEP ? strong : colour;
  }
  function recoloured(el: LetterheadElement): LetterheadElement {
    if (el.kind === 'picture') return el;
    return el.kind === 'box' ? { ...el, fill: swapped(el.fill) } : { ...el, colour: swapped(el.colour) };
  }
  return {
    ...design,
    // Copies only these fields, because the server refuses a design with other fields, such as a label.
    background: { ...design.background, colours: { set, strong, soft, paper } },
    elements: design.elements.map(recoloured),
  };
}

/** Red, green and blue, each from 0 to 255. */
type Channels = readonly [number, number, number];

const channelsOf = (colour: string): Channels => {
  const channel = (from: number) => Number.parseInt(colour.slice(from, from + 2), 16);
  return [channel(1), channel(3), channel(5)];
};

const written = (channels: Channels): string =>
  `#${channels.map(channel => Math.round(channel).toString(16).padStart(2, '0')).join('')}`;

function withWhite([red, green, blue]: Channels, share: number): Channels {
  const mixed = (channel: number) => channel * (1 - share) + 255 * share;
  return [mixed(red), mixed(green), mixed(blue)];
}

/** The contrast of a colour with white, as the accessibility guidelines (WCAG) define it. */
function contrastOnWhite([red, green, blue]: Channels): number {
  const linear = (channel: number) => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return 1.05 / (0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue) + 0.05);
}

const READABLE = 4.5;

export const tooLightForWhiteText = (colour: string): boolean => contrastOnWhite(channelsOf(colour)) < READABLE;

const coloursFrom = (strong: Channels): OwnColours => ({
  strong: written(strong),
  soft: written(withWhite(strong, 0.88)),
  paper: written(withWhite(strong, 0.96)),
});

export const ownColours = (strong: string): OwnColours => coloursFrom(channelsOf(strong));

/**
 * Makes a colour set from a logo's main colour, darkened if white text would be hard to read on it. Null for a grey logo.
 * `pixels` holds red, green, blue and alpha in turn.
 */
export function logoColour(pixels: ArrayLike<number>): OwnColours | null {
  const buckets = new Map<number, { count: number; red: number; green: number; blue: number }>();
  for (let at = 0; at + 3 < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = [pixels[at], pixels[at + 1], pixels[at + 2], pixels[at + 3]];
    const isGrey = Math.max(red, green, blue) - Math.min(red, green, blue) < 24;
    if (alpha < 128 || isGrey) continue;
    const key = (red >> 4) * 256 + (green >> 4) * 16 + (blue >> 4);
    const bucket = buckets.get(key) ?? { count: 0, red: 0, green: 0, blue: 0 };
    buckets.set(key, bucket);
    bucket.count += 1;
    bucket.red += red;
    bucket.green += green;
    bucket.blue += blue;
  }

  let main = { count: 0, red: 0, green: 0, blue: 0 };
  // If two colours are equally frequent, the one that comes first in the logo is used.
  for (const bucket of buckets.values()) if (bucket.count > main.count) main = bucket;
  if (main.count === 0) return null;

  const { count, red, green, blue } = main;
  let strong: Channels = [Math.round(red / count), Math.round(green / count), Math.round(blue / count)];
  while (contrastOnWhite(strong) < READABLE) {
    strong = [Math.round(strong[0] * 0.95), Math.round(strong[1] * 0.95), Math.round(strong[2] * 0.95)];
  }
  return coloursFrom(strong);
}

/**
 * A background shape in a strong colour causes a warning if its height is at least this, in millimetres. It would use much ink on
 * every page.
 */
const DEEP = 18;

export function inkWarning({ page, shape, tone, depth, repeatAtFooter }: LetterheadBackground): string | null {
  if (page === 'tint') {
    return 'A tinted page uses toner on every sheet, and most office printers leave a white edge around it. Soft shapes cost far less.';
  }
  if (shape === 'none' || shape === 'double' || tone !== 'strong' || depth < DEEP) return null;
  const where = repeatAtFooter ? ', at the top and bottom,' : '';
  return `A strong shape ${depth} mm deep${where} fills a lot of every page. Try Soft, or less depth.`;
}
