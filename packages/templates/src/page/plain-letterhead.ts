// The plain letterhead, for labs that haven't designed one. It shows the lab's texts and pictures at the top and bottom of the
// page.
import type { Letterhead, ReportSetup } from '@orvane/contracts';
import { fitLine, type TextMeasure, wrapText } from '../text/index.ts';
import { HEADER_BOTTOM } from './geometry.ts';
import { lines, type PageBox, rule } from './marks.ts';
import { CONTENT_WIDTH, FOOTER_TOP, LOGO_ASSET_ID, LOGO_SIZE, MARGIN, PAGE_HEIGHT, SMALL_FONT_SIZE } from './sizes.ts';

export interface PlainLetterhead {
  letterhead: Letterhead | null;
  hasLogo: boolean;
  /** A picture that replaces the whole header, or null. */
  headerAssetId: string | null;
  /** A picture that replaces the whole footer, or null. */
  footerAssetId: string | null;
}

export function plainLetterheadOf(setup: ReportSetup): PlainLetterhead {
  const { letterhead, logo, headerAssetId, footerAssetId } = setup;
  return { letterhead, hasLogo: Boolean(logo), headerAssetId, footerAssetId };
}

/** The texts are centred on the page, and leave room for the logo on the left. */
const WORDS_X = MARGIN + 70;
const WORDS_WIDTH = CONTENT_WIDTH - 2 * 70;
const WORDS_BOTTOM = HEADER_BOTTOM - 2;

/** Draws the lab's name, and returns how many lines of details fit below it. */
function drawName(labName: string, size: number, measure: TextMeasure) {
  const name = wrapText(labName, WORDS_WIDTH, 'bold', size, measure);
  const bottom = MARGIN + name.length * measure.lineHeight('bold', size) + 2;
  return {
    boxes: lines(name, WORDS_X, MARGIN, WORDS_WIDTH, 'bold', size, measure, 'center', WORDS_BOTTOM),
    bottom,
    room: Math.floor((WORDS_BOTTOM - bottom) / measure.lineHeight('regular', 8)),
  };
}

/**
 * Draws the lab's texts. The phone and registration number must always be printed. So a long name is set in a smaller size, and
 * the address gets only the room that is left.
 */
function drawWords({ labName, addressLines, phone, email, registrationNumber }: Letterhead, measure: TextMeasure): PageBox[] {
  const wrap = (line: string) => wrapText(line, WORDS_WIDTH, 'regular', 8, measure);
  const address = addressLines.flatMap(wrap);
  const contact = [phone && `Phone: ${phone}`, email && `Email: ${email}`].filter(part => part !== '').join(' ');
  const rest = [contact, registrationNumber && `Reg. No: ${registrationNumber}`].flatMap(wrap);

  const needed = Math.min(address.length, 1) + rest.length;
  let name = drawName(labName, 14, measure);
  for (const smaller of [11, 9]) if (name.room < needed) name = drawName(labName, smaller, measure);
  const draw = (details: readonly string[]) => [
    ...name.boxes,
    ...lines(details, WORDS_X, name.bottom, WORDS_WIDTH, 'regular', 8, measure, 'center', WORDS_BOTTOM),
  ];

  const room = Math.max(0, name.room - rest.length);
  if (address.length <= room) return draw([...address, ...rest]);
  const runningOn = wrap(
    addressLines
      .map(line => line.trim().replace(/,$/, ''))
      .filter(line => line !== '')
      .join(', '),
  );
  const kept = runningOn.slice(0, room);
  if (room > 0 && runningOn.length > room) {
    kept[room - 1] = fitLine(runningOn.slice(room - 1).join(' '), WORDS_WIDTH, 'regular', 8, measure);
  }
  return draw([...kept, ...rest]);
}

export function drawHeader({ headerAssetId, letterhead, hasLogo }: PlainLetterhead, measure: TextMeasure): PageBox[] {
  if (headerAssetId) {
    return [{ kind: 'image', x: MARGIN, y: MARGIN, width: CONTENT_WIDTH, height: 96, assetId: headerAssetId }];
  }
  if (!letterhead) return [];

  const logo: PageBox = { kind: 'image', x: MARGIN, y: MARGIN, width: LOGO_SIZE, height: LOGO_SIZE, assetId: LOGO_ASSET_ID };
  return [...(hasLogo ? [logo] : []), ...drawWords(letterhead, measure), rule(MARGIN, HEADER_BOTTOM, CONTENT_WIDTH)];
}

export function drawFooter({ footerAssetId, letterhead }: PlainLetterhead, measure: TextMeasure): PageBox[] {
  if (footerAssetId) {
    return [{ kind: 'image', x: MARGIN, y: FOOTER_TOP, width: CONTENT_WIDTH, height: 40, assetId: footerAssetId }];
  }
  if (!letterhead?.footerText.trim()) return [];

  const words = wrapText(letterhead.footerText, CONTENT_WIDTH, 'regular', SMALL_FONT_SIZE, measure);
  const bottom = PAGE_HEIGHT - MARGIN;
  return [
    rule(MARGIN, FOOTER_TOP, CONTENT_WIDTH),
    ...lines(words, MARGIN, FOOTER_TOP + 3, CONTENT_WIDTH, 'regular', SMALL_FONT_SIZE, measure, 'center', bottom),
  ];
}
