// The elements of a page that the PDF can draw: lines of text, rules and pictures at fixed positions.
import type { LetterheadBox } from '../letterhead/index.ts';
import type { PageFont, TextMeasure } from '../text/index.ts';

export type Align = 'left' | 'center' | 'right';

/** One line of text. It is drawn as it is, and is neither wrapped nor cut to its width. */
export interface TextBox {
  kind: 'text';
  x: number;
  /** The top of the line. */
  y: number;
  width: number;
  text: string;
  font: PageFont;
  size: number;
  align: Align;
}

/** A thin horizontal line that starts at `x` and runs to the right. */
export interface RuleBox {
  kind: 'rule';
  x: number;
  y: number;
  width: number;
}

/** A picture fitted into its area. If the picture is missing or can't be read, the area stays empty. */
export interface ImageBox {
  kind: 'image';
  x: number;
  y: number;
  width: number;
  height: number;
  assetId: string;
}

export type PageBox = TextBox | RuleBox | ImageBox;

export interface LaidOutPage {
  /** The boxes of a designed letterhead, which are drawn first. */
  letterhead?: LetterheadBox[];
  /** The boxes of the page's own content, in drawing order. */
  boxes: PageBox[];
}

export function text(
  x: number,
  y: number,
  width: number,
  value: string,
  font: PageFont,
  size: number,
  align: Align = 'left',
): TextBox {
  return { kind: 'text', x, y, width, text: value, font, size, align };
}

export function rule(x: number, y: number, width: number): RuleBox {
  return { kind: 'rule', x, y, width };
}

/** Makes one text box for each line, from top to bottom. Lines that would reach below `bottom` are left out. */
export function lines(
  values: readonly string[],
  x: number,
  y: number,
  width: number,
  font: PageFont,
  size: number,
  measure: TextMeasure,
  align: Align = 'left',
  bottom = Number.POSITIVE_INFINITY,
): TextBox[] {
  const height = measure.lineHeight(font, size);
  return values
    .map((value, index) => text(x, y + index * height, width, value, font, size, align))
    .filter(line => line.y + height <= bottom);
}
