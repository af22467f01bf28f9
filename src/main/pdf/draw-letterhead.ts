// Draws the elements of a designed letterhead. Colour, opacity and clipping are reset after each element.
import {
  type LetterheadBox,
  type LetterheadPathBox,
  type LetterheadTextBox,
  letterheadBaseline,
  PAGE_HEIGHT,
} from '@orvane/templates';
import { drawLine } from './draw-line.ts';
import type { FontSet } from './fonts.ts';
import { letterheadTextFonts } from './measure.ts';
import type { Pictures } from './pictures.ts';
import { repeatTileOverArea } from './repeat-tile-over-area.ts';

/** Elements with a larger position or size, in points, aren't drawn, because the PDF library fails on very large values. */
const FAR = 4 * PAGE_HEIGHT;

function isFar(box: LetterheadBox): boolean {
  // A path has no position of its own, so its bounds are used instead.
  const { x, y, width } = box.kind === 'path' ? box.bounds : box;
  const height = 'height' in box ? box.height : 0;
  // Positions can be negative, so the distance counts in either direction. A value of exactly
  // `FAR` is still drawn.
  return [x, y, width, height].some(points => Math.abs(points) > FAR);
}

export function drawLetterheadBox(doc: PDFKit.PDFDocument, box: LetterheadBox, pictures: Pictures, fonts: FontSet): void {
  // Returns before `save`, so the saved states stay balanced.
  if (isFar(box)) return;
  // Pairs with `restore` at the end, which is the only way to undo a clip in a PDF. A case must
  // therefore leave by `break`, not by `return`.
  doc.save();
  switch (box.kind) {
    case 'text':
      drawLetterheadText(doc, box, fonts);
      break;
    case 'image':
      doc.opacity(box.opacity);
      pictures.drawImage(box.assetId, box);
      break;
    case 'rect':
      doc.fillColor(box.fill).fillOpacity(box.opacity);
      // A radius of 0 or less gives square corners.
      if (box.radius > 0) doc.roundedRect(box.x, box.y, box.width, box.height, box.radius);
      else doc.rect(box.x, box.y, box.width, box.height);
      doc.fill();
      break;
    case 'path':
      drawLetterheadPath(doc, box);
  }
  doc.restore();
}

function drawLetterheadText(doc: PDFKit.PDFDocument, box: LetterheadTextBox, fonts: FontSet): void {
  // Text without an opacity is drawn fully opaque.
  doc.fillColor(box.colour).fillOpacity(box.opacity ?? 1);
  drawLine(doc, box, letterheadTextFonts(box.font), letterheadBaseline(box.font, box.size), fonts);
}

function drawLetterheadPath(doc: PDFKit.PDFDocument, { path, bounds, fill, opacity, pattern }: LetterheadPathBox): void {
  // Filling uses up the current path, so the same path is given again below to clip the pattern.
  doc.path(path).fillColor(fill).fillOpacity(opacity).fill();
  // A tile without width or height can't cover an area, so only the plain fill remains.
  if (!pattern || pattern.tile.width <= 0 || pattern.tile.height <= 0) return;

  // The clip must come before the tiles, because tiles at the edge would otherwise show outside
  // the shape.
  doc.path(path).clip().fillColor(pattern.colour).fillOpacity(pattern.opacity);
  // All tiles form one path with one fill, on top of the plain colour.
  doc.path(repeatTileOverArea(pattern.tile, bounds)).fill();
}
