// The marks that every layout makes and the PDF drawing takes: lines of text, rules and pictures at their places.
import type { LetterheadBox } from '../letterhead/index.ts';
import type { PageFont, TextMeasure } from '../text/index.ts';

export type Align = 'left' | 'center' | 'right';

/** One line, drawn as it is: never wrapped and never cut to its width. */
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

/** A thin line to the right of its point. */
export interface RuleBox {
  kind: 'rule';
  x: number;
  y: number;
  width: number;
}

/** A picture fitted into its box; one that is not held or cannot be read leaves the box empty. */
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
  /** A designed letterhead's marks, drawn first. */
  letterhead?: LetterheadBox[];
  /** Drawn in order. */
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

/** One mark a line, from the top down; lines that would pass the bottom are left out. */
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
