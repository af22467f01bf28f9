// The measures of an A4 page in points (1/72 inch), from its top left corner.
import { LETTERHEAD_LOGO } from '@orvane/contracts';

export const PAGE_WIDTH = 595.28;
export const PAGE_HEIGHT = 841.89;

/** The margin on all four sides. The page's content stays within it. */
export const MARGIN = 36;
export const CONTENT_WIDTH = PAGE_WIDTH - 2 * MARGIN;
export const HALF_CONTENT_WIDTH = CONTENT_WIDTH / 2;
/** Where the right half of the content starts. */
export const PAGE_MIDDLE_X = MARGIN + HALF_CONTENT_WIDTH;
export const CONTENT_RIGHT = MARGIN + CONTENT_WIDTH;

export const FONT_SIZE = 9;
export const SMALL_FONT_SIZE = 7.5;

/** Where the footer of the plain letterhead begins. */
export const FOOTER_TOP = PAGE_HEIGHT - 76;
/** The top of the line that shows the status on the left and the page number on the right. */
export const PAGE_LINE_TOP = FOOTER_TOP - 16;
/** The top of the text in that line. Anything above the line must end here. */
export const PAGE_LINE_TEXT_TOP = PAGE_LINE_TOP + 3;

/** The asset id that stands for the lab's logo. Any other id names a stored picture. */
export const LOGO_ASSET_ID = LETTERHEAD_LOGO;
export const LOGO_SIZE = 64;
