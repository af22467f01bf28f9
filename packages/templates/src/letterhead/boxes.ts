// The boxes that make up a laid-out letterhead. Positions are in points from the page's top left corner, and boxes are drawn in
// their order.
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
  /** The opacity, from 0 to 1; 1 if left out. */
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

/** One tile of a repeating pattern, as SVG path data that starts at the tile's top left corner. */
export interface PatternTile {
  width: number;
  height: number;
  path: string;
}

/** A filled shape. If it has a pattern, the tiles start at the top left corner of `bounds` and are clipped to the shape. */
export interface LetterheadPathBox {
  kind: 'path';
  /** SVG path data, measured in points (pt) and filled with the nonzero rule. */
  path: string;
  bounds: Area;
  fill: string;
  opacity: number;
  pattern?: { tile: PatternTile; colour: string; opacity: number };
}

export type LetterheadBox = LetterheadTextBox | LetterheadImageBox | LetterheadRectBox | LetterheadPathBox;
