// A fake server for letterheads. It stores changes while the scene is open.
import type { Image, LetterheadDesign, LetterheadDetail, LetterheadSummary, SettingsResponse } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import type { Answers } from './made-up-bridge.ts';
import { idOf } from './made-up-lab.ts';
import { LAB_SETTINGS } from './made-up-report.ts';

/**
 * Keeps a list of letterheads and a map of pictures in memory and answers requests from them. A
 * letterhead starts as a draft, becomes a numbered version when it is put to use, and can go back
 * to having a draft when its design is saved again. Edits to one letterhead pass through a single
 * helper that replaces the record instead of mutating it, so the lists given by scenes stay as
 * they were. The designs at the end put many fonts and characters into one letterhead.
 */
const SAVED = { savedAt: '2026-11-24T05:10:00.000Z', savedBy: 'Anjali Varkala' };

/**
 * By default the letterhead has one version and no draft. The merge is shallow, so inUse and
 * versions must be given whole. When changing versions, set currentVersion to match.
 */
export function madeUpLetterhead(number: number, name: string, change: Partial<LetterheadDetail> = {}): LetterheadDetail {
  return {
    id: idOf(number),
    name,
    hidden: false,
    inUse: { reports: false, invoices: false },
    hasDraft: false,
    currentVersion: 1,
    document: letterheadTemplate('band'),
    draftSavedAt: null,
    draftSavedBy: null,
    versions: [{ number: 1, ...SAVED }],
    ...change,
  };
}

/**
 * These three fields belong together: spreading them marks a draft along with its time and author,
 * and useLetterhead clears all three at once.
 */
const DRAFT = { hasDraft: true, draftSavedAt: '2026-11-25T04:00:00.000Z', draftSavedBy: 'Meera Nair' };

/**
 * Covers four situations: a draft that has no version yet, a version in use on reports with a
 * newer draft, one in use on invoices, and a hidden one. Versions are listed newest first.
 */
export const LETTERHEADS: LetterheadDetail[] = [
  madeUpLetterhead(401, 'Camps and home visits', { ...DRAFT, currentVersion: null, versions: [] }),
  madeUpLetterhead(402, 'Kayal, main', {
    ...DRAFT,
    inUse: { reports: true, invoices: false },
    currentVersion: 2,
    versions: [
      { number: 2, ...SAVED },
      { number: 1, savedAt: '2026-09-02T05:10:00.000Z', savedBy: 'Meera Nair' },
    ],
  }),
  madeUpLetterhead(403, 'Kayal, on bills', {
    inUse: { reports: false, invoices: true },
    document: letterheadTemplate('centre'),
  }),
  madeUpLetterhead(404, 'Before the move', { hidden: true, document: letterheadTemplate('side') }),
];

/** A small logo: a teal ring around a disc, on a transparent background. */
export const LOGO: Image = {
  type: 'image/png',
  base64:
    'iVBORw0KGgoAAAANSUhEUgAAABgAAAAYAQMAAADaua+7AAAABlBMVEX///8La2sF/jYjAAAAAXRSTlMAQObYZgAAAEtJREFUeNpjYKhjYGD838DA/v8BA///Dwzy/38w2Df+YbBn+MNQZ1PHUPPfjuHHf3mGn//no2CQGEgOpAakFqQHpBdkBsgskJlAswHoxypJ4KfXegAAAABJRU5ErkJggg==',
};

export function letterheadServer(first: readonly LetterheadDetail[], settings: Partial<SettingsResponse> = {}): Answers {
  // Copying the array gives each server its own list, so several scenes can start from the same
  // LETTERHEADS.
  let all = [...first];
  const pictures = new Map<string, Image>();
  // Removes the draft's time and author and the versions by leaving them out of the rest.
  // Everything else stays, including the document.
  const summary = ({ draftSavedAt: _, draftSavedBy: __, versions: ___, ...rest }: LetterheadDetail): LetterheadSummary => rest;
  const list = () => ({ letterheads: all.map(summary) });
  const get = (id: string): LetterheadDetail => {
    const found = all.find(one => one.id === id);
    if (!found) throw new Error('NOT_FOUND');
    return found;
  };
  const change = (id: string, to: Partial<LetterheadDetail>): LetterheadDetail => {
    // Called only for its error: without it an unknown id would pass through the map and change
    // nothing before the list is replaced.
    get(id);
    all = all.map(one => (one.id === id ? { ...one, ...to } : one));
    return get(id);
  };
  // A new letterhead starts from a named template or from the current document of an existing
  // letterhead. An unknown letterhead id throws NOT_FOUND.
  const designOf = (from: { template: string } | { letterheadId: string }): LetterheadDesign =>
    'template' in from ? letterheadTemplate(from.template) : get(from.letterheadId).document;

  return {
    getSettings: { ...LAB_SETTINGS, logo: LOGO, ...settings },
    listLetterheads: list,
    getLetterhead: get,
    newLetterhead: ({ name, from }) => {
      // The id comes from the length of the list: with the four LETTERHEADS the first new one gets
      // 504 and the next 505. This stays unique because no answer here removes a letterhead.
      const made = madeUpLetterhead(500 + all.length, name, {
        ...DRAFT,
        currentVersion: null,
        versions: [],
        document: designOf(from),
      });
      all = [...all, made].sort((a, b) => a.name.localeCompare(b.name));
      return made;
    },
    changeLetterhead: (id, to) => change(id, to),
    // There is one document per letterhead, so saving a draft replaces it at once, while
    // currentVersion and versions stay as they are.
    saveLetterheadDraft: (id, document) => change(id, { ...DRAFT, document }),
    useLetterhead: id => {
      const { hasDraft, versions } = get(id);
      // Only a draft can become a version. Since the draft is cleared below, a second call without
      // a save in between throws NO_DRAFT.
      if (!hasDraft) throw new Error('NO_DRAFT');
      // Versions are counted from 1 and the newest goes in front: a letterhead with versions 2 and
      // 1 gets 3, 2, 1.
      const number = versions.length + 1;
      return change(id, {
        hasDraft: false,
        draftSavedAt: null,
        draftSavedBy: null,
        currentVersion: number,
        versions: [{ number, ...SAVED }, ...versions],
      });
    },
    setLetterheadUses: uses => {
      // Sets both uses on all letterheads in one pass, so a use moves from its old letterhead to
      // the new one. If no letterhead has the given id, none keeps that use.
      all = all.map(one => ({ ...one, inUse: { reports: one.id === uses.reports, invoices: one.id === uses.invoices } }));
      return list();
    },
    addLetterheadPicture: image => {
      // The size is read before the picture is added, so the first gets 600 and the second 601.
      const assetId = idOf(600 + pictures.size);
      pictures.set(assetId, image);
      return { assetId };
    },
    letterheadPicture: id => {
      const picture = pictures.get(id);
      if (!picture) throw new Error('NOT_FOUND');
      return picture;
    },
  };
}

/**
 * Three fonts, each regular or bold and upright or italic, make 12 faces. Italic changes fastest,
 * so in SPECIMEN's rows of four each font fills one row: place 5, the serif italic, lands at x 175
 * and y 175.
 */
const FACES = (['sans', 'serif', 'mono'] as const).flatMap(font =>
  [false, true].flatMap(bold => [false, true].map(italic => ({ font, bold, italic }))),
);

/** A letterhead with every font, including characters that the fonts lack, in boxes so narrow that the lines wrap. */
export const SPECIMEN: LetterheadDesign = {
  ...letterheadTemplate('band'),
  headerHeight: 330,
  background: {
    ...letterheadTemplate('band').background,
    shape: 'wave',
    pattern: 'hex',
    repeatAtFooter: true,
  },
  elements: [
    ...letterheadTemplate('band').elements,
    ...FACES.map((face, place) => ({
      id: `el-${place + 1}`,
      kind: 'text' as const,
      x: 40 + (place % 4) * 135,
      y: 100 + Math.floor(place / 4) * 75,
      w: 120,
      h: 60,
      locked: false,
      text: 'Office “AVATAR” 1,250.50\n₹350 ≥ 5.5 μg/mL Ref. കായൽ ലാബ് 24 × 7',
      size: 8.62,
      align: (['left', 'center', 'right', 'left'] as const)[place % 4] ?? 'left',
      colour: '#161b1d',
      ...face,
    })),
  ],
};

/** The same letterhead with symbols and scripts that can't be printed, because none of the PDF's fonts contains them. */
export const UNPRINTABLE: LetterheadDesign = {
  ...SPECIMEN,
  elements: SPECIMEN.elements.map(element =>
    element.kind === 'text' ? { ...element, text: '☎ 0477 ☎️ नमस्ते வணக்கம் 37℃ Na⁺ 👩‍⚕️ മലയാളം' } : element,
  ),
};
