// A letterhead design for the demo lab, with a given background.
import { LETTERHEAD_COLOUR_SETS, type LetterheadBackground, type LetterheadDesign, mmToPt } from '@orvane/contracts';

/**
 * Builds a complete letterhead design in the teal colours, in which the caller's background
 * settings replace the defaults. The set's label is taken out first, so that the rest can be
 * spread into `colours` as plain colour values. The elements start from `text`, whose result is
 * spread and partly overridden, except for the plain address and the line.
 */
const { label: _, ...colours } = LETTERHEAD_COLOUR_SETS.teal;

const text = (id: string, x: number, y: number, w: number, words: string) =>
  ({
    kind: 'text',
    id,
    x,
    y,
    w,
    h: 12,
    locked: false,
    text: words,
    font: 'sans',
    size: 8,
    bold: false,
    italic: false,
    align: 'left',
    colour: '#222222',
  }) as const;

/**
 * `background` is spread last, so `depth: 12` replaces 28 while the settings left out keep their
 * defaults. The contact block ends at 359 + 200 = 559, the same right edge as the rule and the
 * page line at 36 + 523.
 */
export function letterheadDesign(background: Partial<LetterheadBackground>): LetterheadDesign {
  return {
    headerHeight: mmToPt(36),
    footerHeight: mmToPt(14),
    preprinted: false,
    background: {
      colours: { set: 'teal', ...colours },
      page: 'watermark',
      watermarkPercent: 6,
      shape: 'none',
      depth: 28,
      tone: 'soft',
      pattern: 'none',
      repeatAtFooter: false,
      ...background,
    },
    elements: [
      { ...text('name', 36, 22, 300, '{lab.name}'), font: 'serif', size: 20, bold: true, colour: colours.strong },
      text('address', 36, 50, 300, '{lab.address}\nകായൽ ഡയഗ്നോസ്റ്റിക്സ്'),
      { ...text('contact', 359, 28, 200, '{lab.phone} · {lab.email}\nReg. {lab.registration}'), align: 'right' },
      { kind: 'line', id: 'rule', x: 36, y: 806, w: 523, h: 6, locked: false, colour: colours.strong, thickness: 0.75 },
      { ...text('page', 36, 812, 523, '{number} · page {page} of {pages}'), font: 'mono', size: 7, align: 'center' },
    ],
  };
}
