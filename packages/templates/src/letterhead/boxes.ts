// What a laid-out letterhead is made of: marks in points from the page's top left corner, drawn in the order they stand.
import type { LetterheadFont } from './faces.ts';

interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** One line of text; `y` is the line's top. */
export interface LetterheadTextBox {
  kind: 'text';
  x: number;
  y: number;
  width: number;
  text: string;
  font: LetterheadFont;
  size: number;
  align: 'left' | 'center' | 'right';
  colour: string;
  /** 1 when left out. */
  opacity?: number;
}

/** A picture, fitted into its area with its proportions kept. */
export interface LetterheadImageBox extends Area {
  kind: 'image';
  assetId: string;
  opacity: number;
}

export interface LetterheadRectBox extends Area {
  kind: 'rect';
  fill: string;
  radius: number;
  opacity: number;
}

/** One repeat of a pattern, as SVG path data from the tile's own top left corner. */
export interface PatternTile {
  width: number;
  height: number;
  path: string;
}

/** A filled shape, with a pattern over it whose tiles start at the bounds' top left corner and end at the shape's edge. */
export interface LetterheadPathBox {
  kind: 'path';
  /** SVG path data in page points, filled by the nonzero rule. */
  path: string;
  bounds: Area;
  fill: string;
  opacity: number;
  pattern?: { tile: PatternTile; colour: string; opacity: number };
}

export type LetterheadBox = LetterheadTextBox | LetterheadImageBox | LetterheadRectBox | LetterheadPathBox;
