// Draws pages as a PDF. On each page, the letterhead is drawn first, then the page's content.
import { buffer } from 'node:stream/consumers';
import type { LaidOutPage, PageBox, TextBox } from '@orvane/templates';
import { BreakTimer } from '../../core/long-work.ts';
import { drawLetterheadBox } from './draw-letterhead.ts';
import { drawLine } from './draw-line.ts';
import { type FontFiles, type FontSet, fontedDocument, openFonts } from './fonts.ts';
import { pageFontsByScript } from './measure.ts';
import { type PictureBytes, Pictures } from './pictures.ts';

const RULE_WIDTH = 0.5;

export async function drawPdf(
  pages: readonly LaidOutPage[],
  assets: PictureBytes,
  files: FontFiles,
  title = 'Orvane',
): Promise<Uint8Array> {
  const breaks = new BreakTimer();
  // Lets other work run first, because the layout of the pages may already have blocked the back end for long.
  await breaks.take();
  const fonts = openFonts(files);
  const doc = fontedDocument(files, {
    size: 'A4',
    margin: 0,
    autoFirstPage: false,
    // PDF 1.4 is the first version with opacity.
    pdfVersion: '1.4',
    info: { Title: title, Producer: 'Orvane' },
  });
  const pictures = new Pictures(doc, assets);
  for (const { letterhead = [], boxes } of pages) {
    if (breaks.due) await breaks.take();
    doc.addPage();
    for (const box of letterhead) drawLetterheadBox(doc, box, pictures, fonts);
    for (const box of boxes) drawPageBox(doc, box, pictures, fonts);
  }
  // Lets other work run first, because `end` removes unused characters from all fonts and compresses them without a pause.
  await breaks.take();
  doc.end();
  return buffer(doc);
}

function drawPageBox(doc: PDFKit.PDFDocument, box: PageBox, pictures: Pictures, fonts: FontSet): void {
  if (box.kind === 'text') {
    drawText(doc, box, fonts);
  } else if (box.kind === 'image') {
    pictures.drawImage(box.assetId, box);
  } else {
    doc
      .lineWidth(RULE_WIDTH)
      .moveTo(box.x, box.y)
      .lineTo(box.x + box.width, box.y)
      .stroke();
  }
}

function drawText(doc: PDFKit.PDFDocument, box: TextBox, fonts: FontSet): void {
  drawLine(doc, box, pageFontsByScript(box.font), baselineOffset(box, fonts), fonts);
}

/**
 * The distance from the upper edge of a line of text to its baseline. The box's Latin font is used even for Malayalam text, so
 * that both scripts have the same baseline.
 */
function baselineOffset({ font, size }: TextBox, fonts: FontSet): number {
  const { ascent, unitsPerEm } = fonts.get(font);
  return (ascent / unitsPerEm) * size;
}
