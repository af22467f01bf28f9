// The letterhead of a lab that has designed none: its own words and pictures above and below the page.
import type { Letterhead, ReportSetup } from '@orvane/contracts';
import { fitLine, type TextMeasure, wrapText } from '../text/index.ts';
import { HEADER_BOTTOM } from './geometry.ts';
import { lines, type PageBox, rule } from './marks.ts';
import { CONTENT_WIDTH, FOOTER_TOP, LOGO_ASSET_ID, LOGO_SIZE, MARGIN, PAGE_HEIGHT, SMALL_FONT_SIZE } from './sizes.ts';

export interface PlainLetterhead {
  letterhead: Letterhead | null;
  hasLogo: boolean;
  /** A picture that stands for the whole header. */
  headerAssetId: string | null;
  /** A picture that stands for the whole footer. */
  footerAssetId: string | null;
}

export function plainLetterheadOf(setup: ReportSetup): PlainLetterhead {
  const { letterhead, logo, headerAssetId, footerAssetId } = setup;
  return { letterhead, hasLogo: Boolean(logo), headerAssetId, footerAssetId };
}

/** The words stand clear of the logo on the left and keep the page's middle. */
const WORDS_X = MARGIN + 70;
const WORDS_WIDTH = CONTENT_WIDTH - 2 * 70;
const WORDS_BOTTOM = HEADER_BOTTOM - 2;

/** The address takes the room that the lines after it leave: nothing may go without the lab's phone and its number. */
function drawDetails(
  { addressLines, phone, email, registrationNumber }: Letterhead,
  top: number,
  measure: TextMeasure,
): PageBox[] {
  const wrap = (line: string) => wrapText(line, WORDS_WIDTH, 'regular', 8, measure);
  const draw = (details: readonly string[]) =>
    lines(details, WORDS_X, top, WORDS_WIDTH, 'regular', 8, measure, 'center', WORDS_BOTTOM);

  const address = addressLines.flatMap(wrap);
  const contact = [phone && `Phone: ${phone}`, email && `Email: ${email}`].filter(part => part !== '').join(' ');
  const rest = [contact, registrationNumber && `Reg. No: ${registrationNumber}`].flatMap(wrap);
  const drawn = draw([...address, ...rest]);
  if (drawn.length === address.length + rest.length) return drawn;

  const room = Math.max(0, drawn.length - rest.length);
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

  const name = wrapText(letterhead.labName, WORDS_WIDTH, 'bold', 14, measure);
  const detailsTop = MARGIN + name.length * measure.lineHeight('bold', 14) + 2;
  const logo: PageBox = { kind: 'image', x: MARGIN, y: MARGIN, width: LOGO_SIZE, height: LOGO_SIZE, assetId: LOGO_ASSET_ID };
  return [
    ...(hasLogo ? [logo] : []),
    ...lines(name, WORDS_X, MARGIN, WORDS_WIDTH, 'bold', 14, measure, 'center', WORDS_BOTTOM),
    ...drawDetails(letterhead, detailsTop, measure),
    rule(MARGIN, HEADER_BOTTOM, CONTENT_WIDTH),
  ];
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
