/*
 * Opens the letterhead designer on a made-up letterhead, with a made-up server behind it. `shown`
 * puts the letterhead being edited in front of the shared list, so the server knows its id, and
 * gives the same logo to the server's settings and to the component. The documents are spreads of
 * the `band` template, so each scene states just the parts in which it differs.
 */
import type { LetterheadDetail, SettingsResponse } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import { Designer } from '../../../src/letterhead/editor/designer.tsx';
import { newElement } from '../../../src/letterhead/editor/elements.ts';
import { useLetterheadMeasure } from '../../../src/letterhead/use-letterhead-measure.ts';
import { usePictureUrls } from '../../../src/letterhead/use-picture-urls.ts';
import { LETTERHEADS, LOGO, letterheadServer, madeUpLetterhead } from '../../made-up-letterheads.ts';
import { LAB_SETTINGS } from '../../made-up-report.ts';
import type { Scene } from '../../scene.ts';

/**
 * The default logo applies only when the argument is left out. An explicit `null`, as in
 * `WithoutLogo`, stays `null` and means no logo.
 */
function shown(letterhead: LetterheadDetail, logo: SettingsResponse['logo'] = LOGO): Scene {
  return {
    whole: true,
    answers: letterheadServer([letterhead, ...LETTERHEADS], { logo }),
    shows: function Shown({ api, shell, note }) {
      const { measure, failed, retry } = useLetterheadMeasure();
      const pictureUrl = usePictureUrls(api, logo);
      return (
        <Designer
          letterheadId={letterhead.id}
          api={api}
          lab={LAB_SETTINGS.labDetails}
          logo={logo}
          measure={measure}
          fontsFailed={failed}
          onRetryFonts={retry}
          pictureUrl={pictureUrl}
          timeZone="Asia/Kolkata"
          shell={shell}
          onBack={() => note('back')}
        />
      );
    },
  };
}

const band = letterheadTemplate('band');

export const Band = shown(madeUpLetterhead(410, 'City centre', { inUse: { reports: true, invoices: false } }));
export const Preprinted = shown(madeUpLetterhead(410, 'City centre', { document: { ...band, preprinted: true } }));
export const WithoutLogo = shown(
  madeUpLetterhead(410, 'City centre', {
    document: {
      ...band,
      background: { ...band.background, page: 'watermark', shape: 'wave', tone: 'strong', pattern: 'dots', depth: 20 },
    },
  }),
  null,
);

/**
 * Made once and spread into `Full` and `One`, so their elements have the same content. `Full`
 * gives each copy its own id and a cell in a grid of four columns: place 99 becomes `el-100` at x
 * = 20 + 3 * 140 = 440 and y = 10 + 24 * 32 = 778.
 */
const chip = newElement(band, 'lab.address');

/** A letterhead with the maximum of 100 elements. All of them are texts whose width must be measured. */
export const Full = shown(
  madeUpLetterhead(410, 'City centre', {
    document: {
      ...band,
      elements: Array.from({ length: 100 }, (_, place) => ({
        ...chip,
        id: `el-${place + 1}`,
        x: 20 + (place % 4) * 140,
        y: 10 + Math.floor(place / 4) * 32,
      })),
    },
  }),
);
export const One = shown(madeUpLetterhead(410, 'City centre', { document: { ...band, elements: [{ ...chip, x: 20, y: 10 }] } }));
