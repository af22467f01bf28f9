// The routes for letterhead designs. Each design has versions for printing, and a draft that can be edited.
import { randomUUID } from 'node:crypto';
import {
  LETTERHEAD_LOGO,
  type LetterheadChangeRequest,
  type LetterheadDesign,
  type LetterheadDetail,
  type LetterheadDraftRequest,
  type LetterheadList,
  type LetterheadPicture,
  type LetterheadPictureRequest,
  type LetterheadSummary,
  type LetterheadUsesRequest,
  type LetterheadVersion,
  letterheadChangeRequestSchema,
  letterheadDraftRequestSchema,
  letterheadPictureRequestSchema,
  letterheadUsesRequestSchema,
  type NewLetterheadRequest,
  newLetterheadRequestSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { letterheadTemplate } from '@orvane/templates';
import { findChangedFields } from '../audit.ts';
import type { Lab } from '../lab.ts';
import { pictureResponse, storePicture } from '../pictures.ts';
import { conflict, known, notFound } from '../refusal.ts';
import { type Ask, get, noInput, post, put, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import type { Letterhead } from '../setup.ts';

const { settings } = PERMISSION_SETS;

export const letterheadRoutes: Route[] = [
  get('/report-setup/letterheads', settings, noInput, ({ lab }) => list(lab)),
  get('/report-setup/letterheads/:id', settings, noInput, ask => detail(ask.lab, named(ask))),
  get('/report-setup/letterheads/:id/versions/:n', settings, noInput, version),
  post('/report-setup/letterheads', settings, newLetterheadRequestSchema, create),
  put('/report-setup/letterheads/:id', settings, letterheadChangeRequestSchema, renameOrHide),
  put('/report-setup/letterheads/:id/draft', settings, letterheadDraftRequestSchema, saveDraft),
  post('/report-setup/letterheads/:id/use', settings, noInput, useDraft),
  put('/report-setup/letterhead-uses', settings, letterheadUsesRequestSchema, setUses),
  post('/report-setup/letterhead-pictures', settings, letterheadPictureRequestSchema, addPicture),
  get('/report-setup/letterhead-pictures/:id', settings, noInput, ({ lab, param }) =>
    pictureResponse(lab.setup.pictures[param('id')]),
  ),
];

/**
 * Answers 404 if the lab has no letterhead with this id.
 */
const named = ({ lab, param }: Ask<'id'>): Letterhead => known(lab.setup.letterheads, param('id'));

/**
 * Falls back from the draft to the newest version, which is last because `useDraft` appends. The
 * template is reached only by a letterhead with neither: `create` always sets a draft, and
 * `useDraft` clears it only while adding a version.
 */
const draftOf = ({ draft, versions }: Letterhead): LetterheadDesign =>
  (draft ?? versions.at(-1))?.document ?? letterheadTemplate('band');

/**
 * The document here is the newest version, even if there is a newer draft. With version 2 and a
 * draft on top, the summary shows version 2, while `detail` shows the draft.
 */
function summary({ setup }: Lab, letterhead: Letterhead): LetterheadSummary {
  const { id, name, hidden, draft, versions } = letterhead;
  const current = versions.at(-1);
  // Before any uses are chosen, both values are undefined, so `inUse` is false for reports and
  // invoices.
  const { reports, invoices } = setup.letterheadUses ?? {};
  return {
    id,
    name,
    hidden,
    inUse: { reports: reports === id, invoices: invoices === id },
    hasDraft: draft !== null,
    currentVersion: current?.number ?? null,
    document: current?.document ?? draftOf(letterhead),
  };
}

/**
 * `map` makes a new array, so sorting doesn't reorder the lab's own list. The id settles the order
 * of letterheads with equal names.
 */
const list = (lab: Lab): LetterheadList => ({
  letterheads: lab.setup.letterheads
    .map(letterhead => summary(lab, letterhead))
    .sort((a, b) => a.name.localeCompare(b.name) || a.id.localeCompare(b.id)),
});

/**
 * `document` must come after the spread, since it replaces the summary's document with the one to
 * edit. Versions are listed newest first and without their designs, which the version route
 * returns one at a time.
 */
const detail = (lab: Lab, letterhead: Letterhead): LetterheadDetail => ({
  ...summary(lab, letterhead),
  document: draftOf(letterhead),
  draftSavedAt: letterhead.draft?.savedAt ?? null,
  draftSavedBy: letterhead.draft?.savedBy ?? null,
  versions: letterhead.versions.map(({ number, savedAt, savedBy }) => ({ number, savedAt, savedBy })).reverse(),
});

/**
 * The number is compared as text, so "1" finds version 1, while "01" or "x" gives 404.
 */
function version(ask: Ask<'id' | 'n'>): LetterheadVersion {
  const found = known(ask.lab.setup.letterheads, ask.param('id')).versions.find(
    ({ number }) => String(number) === ask.param('n'),
  );
  if (!found) throw notFound();
  return found;
}

/** Saves a letterhead. The audit log contains only what was done, since the design itself would be unreadable there. */
function save(
  { lab, change }: Pick<Ask, 'lab' | 'change'>,
  action: string,
  letterhead: Letterhead,
  fields: object = {},
): LetterheadDetail {
  // `create` also comes through here, with an id that isn't in the list yet, so `replaceRow` has
  // to add a row that it doesn't find.
  const letterheads = replaceRow(lab.setup.letterheads, letterhead);
  // `fields` is spread last, so it must not contain `action` or `targetId`.
  change({ action: `letterhead.${action}`, targetId: letterhead.id, ...fields }, { letterheads });
  return detail(lab, letterhead);
}

/**
 * Stores the name as it is now, so renaming the person later doesn't alter old drafts and
 * versions.
 */
const savedNow = ({ lab, person }: Pick<Ask, 'lab' | 'person'>, document: LetterheadDesign) => ({
  document,
  savedAt: lab.now(),
  savedBy: person.name,
});

function create(ask: Ask, { name, from }: NewLetterheadRequest): LetterheadDetail {
  // A copy starts from the source's draft if it has one, even if that draft was never printed. The
  // source's versions aren't copied, so the copy needs `useDraft` before it can be chosen for
  // printing.
  const document =
    'template' in from ? letterheadTemplate(from.template) : draftOf(known(ask.lab.setup.letterheads, from.letterheadId));
  const letterhead = { id: randomUUID(), name, hidden: false, draft: savedNow(ask, document), versions: [] };
  return save(ask, 'created', letterhead, { after: { name } });
}

function renameOrHide(ask: Ask<'id'>, sent: LetterheadChangeRequest): LetterheadDetail {
  const held = named(ask);
  const { inUse } = summary(ask.lab, held);
  // Only hiding is blocked. A letterhead in use can still be renamed, and `hidden: false` passes.
  if (sent.hidden && (inUse.reports || inUse.invoices)) throw conflict('LETTERHEAD_IN_USE');
  // Fields missing from the request keep their held values.
  const changed = { ...held, ...sent };
  return save(ask, 'changed', changed, findChangedFields(held, changed));
}

/**
 * Replaces the whole draft and leaves the versions alone, so printing doesn't change. Picture ids
 * aren't checked until `useDraft`, so a draft may name a picture that isn't stored.
 */
function saveDraft(ask: Ask<'id'>, { document }: LetterheadDraftRequest): LetterheadDetail {
  return save(ask, 'draft-saved', { ...named(ask), draft: savedNow(ask, document) });
}

/** Saves the draft as a new version of the letterhead. From now on, this version is printed wherever the letterhead is in use. */
function useDraft(ask: Ask<'id'>): LetterheadDetail {
  const held = named(ask);
  if (!held.draft) throw conflict('NO_DRAFT');
  const { document } = held.draft;
  // The logo's id is accepted without a look-up in the stored pictures.
  const isKnown = (assetId: string) => assetId === LETTERHEAD_LOGO || assetId in ask.lab.setup.pictures;
  if (document.elements.some(element => element.kind === 'picture' && !isKnown(element.assetId)))
    throw conflict('UNKNOWN_PICTURE');
  // With two versions held, the next number is 3. This stays unique only as long as versions are
  // never removed from the list.
  const number = held.versions.length + 1;
  const versions = [...held.versions, { ...savedNow(ask, document), number }];
  // Clearing the draft together with adding the version means that a repeated request gets
  // `NO_DRAFT` instead of a second, identical version.
  return save(ask, 'used', { ...held, draft: null, versions }, { after: { version: number } });
}

function setUses({ lab, change }: Ask, uses: LetterheadUsesRequest): LetterheadList {
  // The order matters, because the names for the audit log are taken from `chosen` by position.
  // The same letterhead may serve both uses.
  const chosen = [uses.reports, uses.invoices].map(id => known(lab.setup.letterheads, id));
  // Together with the check in `renameOrHide`, this keeps a hidden letterhead from being in use.
  if (chosen.some(({ hidden }) => hidden)) throw conflict('LETTERHEAD_HIDDEN');
  if (chosen.some(({ versions }) => versions.length === 0)) throw conflict('NO_VERSION');
  const [reports, invoices] = chosen.map(({ name }) => name);
  change({ action: 'letterhead.uses-changed', targetId: lab.id, after: { reports, invoices } }, { letterheadUses: uses });
  return list(lab);
}

function addPicture({ lab, change }: Ask, { image }: LetterheadPictureRequest): LetterheadPicture {
  // An unusable picture throws here, before anything is stored. A design refers to the picture by
  // the returned id, so the upload has to come before `useDraft`.
  const { id, pictures } = storePicture(lab.setup.pictures, image);
  change({ action: 'letterhead-picture.added', targetId: id }, { pictures });
  return { assetId: id };
}
