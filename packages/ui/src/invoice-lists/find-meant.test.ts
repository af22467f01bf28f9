/*
 * Checks which invoice Enter opens for a typed number, phone number or name, and which invoices
 * the list must show if the user has to choose. Each case builds invoices that are listed, hidden
 * by a filter or shown by no filter, and `search` passes them to `findMeant`. The expected pair
 * holds the opened id and the ids to show. The cases for numbers share one set of invoices, and
 * those for names combine a few listed ones with a hidden one.
 */
import { expect, test } from 'vitest';
import { at, TODAY } from '../../page/made-up-invoices.ts';
import { type FoundInvoice, findMeant, type SearchedDays } from './find-meant.ts';

/** A filter hides a "hidden" invoice. No filter shows a "missing" one, for example because its report isn't ready. */
type Place = 'listed' | 'hidden' | 'missing';

/** `name` is the patient's name and id. */
const invoice = (dayNumber: string, name: string, day: string, place: Place, change: Partial<FoundInvoice> = {}) => ({
  patientInvoiceId: `${dayNumber} ${name} ${day.slice(5)}`,
  number: `${dayNumber} ${day}`,
  dayNumber,
  placedAt: at('10:00', day),
  patient: { id: name, name: name.replace(/ \(.*/, ''), phone: null },
  canOpen: place !== 'missing',
  isUnfinished: place !== 'missing',
  isUnlikely: false,
  place,
  ...change,
});

const [YESTERDAY, LAST_MONTH] = ['2026-11-07', '2026-10-08'];
/**
 * The day shown is today, and `maxDays` is left out, so unfinished work counts for a week unless a
 * case changes this.
 */
const DAYS: SearchedDays = { today: TODAY, labBusinessDay: TODAY, timeZone: 'Asia/Kolkata' };

/** Returns the id of the opened invoice, and the ids of those that the list then shows. Null stands for the whole list. */
function search(typed: string, found: readonly ReturnType<typeof invoice>[], change: Partial<SearchedDays> = {}) {
  const listed = new Set(found.filter(({ place }) => place === 'listed').map(({ patientInvoiceId }) => patientInvoiceId));
  // `hasListedAll` is false, as when Enter is pressed for the first time. Otherwise, a name would
  // never open an invoice.
  const meant = findMeant({ typed, found, listed, hasListedAll: false, days: { ...DAYS, ...change } });
  // An id can occur several times in `shown`: a listed invoice is put first and then repeated, and
  // today's unfinished invoice is found both by its day and as unfinished work. The set keeps the
  // first place of each. If nothing matches, both values are undefined rather than null.
  return [meant?.opened, meant?.shown && [...new Set(meant.shown)]];
}

/**
 * Four patients have A-003. Binu's invoice is 7 days old and still within the week, Anu's is 8
 * days old and only counts with a longer `maxDays`. Chitra's is finished, so it never counts as
 * earlier work.
 */
const NUMBERED = [
  invoice('A-003', 'Anu', '2026-10-31', 'listed'),
  invoice('A-003', 'Binu', '2026-11-01', 'listed'),
  invoice('A-003', 'Chitra', YESTERDAY, 'missing'),
  invoice('A-003', 'Devi', TODAY, 'hidden'),
  invoice('A-004', 'Elsy', TODAY, 'hidden'),
  invoice('A-005', 'Gita', TODAY, 'missing'),
  invoice('A-006', 'Hari', TODAY, 'hidden'),
  invoice('A-012', 'Faisal', YESTERDAY, 'listed'),
  invoice('B-006', 'Indu', TODAY, 'listed'),
];

// Typing “3” finds Devi today and Binu's unfinished invoice. They are different patients, so
// nothing opens. Binu comes first in the result because listed invoices keep their place before
// hidden ones.
test.each([
  ['today’s invoice, even if a filter hides it', 'a-4', {}, 'A-004 Elsy 11-08', ['A-004 Elsy 11-08']],
  ['the invoice with the whole number', 'a-012 2026-11-07', {}, 'A-012 Faisal 11-07', null],
  ['nothing if an unfinished invoice of the last week has it too', '3', {}, null, ['A-003 Binu 11-01', 'A-003 Devi 11-08']],
  [
    'nothing if an older unfinished one has it, and results may take weeks',
    'A-003',
    { maxDays: Infinity },
    null,
    ['A-003 Anu 10-31', 'A-003 Binu 11-01', 'A-003 Devi 11-08'],
  ],
  ['nothing if no filter shows the invoice', '5', {}, null, ['A-005 Gita 11-08']],
  ['nothing if two counters have it', '6', {}, null, ['B-006 Indu 11-08', 'A-006 Hari 11-08']],
  // Today's invoice may have been made on another computer and not be here yet.
  ['nothing if only an earlier day has it', 'A-012', {}, undefined, undefined],
  ['only the invoice of the chosen day', 'A-012', { labBusinessDay: YESTERDAY }, 'A-012 Faisal 11-07', null],
])('a number opens %s', (_, typed, days, opened, shown) => {
  expect(search(typed, NUMBERED, days)).toEqual([opened, shown]);
});

test('a text like a day number also means the patient with exactly this phone number', () => {
  const phones = ['98470', '98470 12345'].map((phone, at) =>
    invoice(`A-00${at}`, phone, TODAY, 'listed', { patient: { id: phone, name: 'Anu', phone } }),
  );
  // No invoice has this short number, so the text is compared with whole phone numbers. The second
  // phone only begins with the same digits and doesn't match.
  expect(search('98-470', phones)).toEqual(['A-000 98470 11-08', null]);
});

test('the last four digits of a phone number don’t open another patient’s invoice with this number', () => {
  const found = [
    invoice('A-042', 'Anu', TODAY, 'listed'),
    invoice('A-007', 'Binu', TODAY, 'listed', { patient: { id: 'Binu', name: 'Binu', phone: '98470 10042' } }),
  ];
  // Both invoices are listed already. So the user must choose, but the list needn't change.
  expect(search('0042', found)).toEqual([null, null]);
});

const listed = invoice('A-1', 'Deepa', YESTERDAY, 'listed');
const newest = invoice('A-2', 'Devika', TODAY, 'listed');
const exact = invoice('A-3', 'Devi', YESTERDAY, 'listed');

// “Devi (2)” is another patient who is also called Devi, because `invoice` removes the bracket
// from the name but not from the id. In the last case, both invoices have the same patient id, so
// the newer one opens.
test.each([
  ['the newest one if all matches are listed', 'de', [listed, newest], newest],
  ['the one with exactly the typed name', 'devi', [newest, exact], exact],
  ['no namesake', 'devi', [exact, invoice('A-4', 'Devi (2)', TODAY, 'listed')], null],
  ['an invoice of a patient who has several', 'devi', [exact, invoice('A-4', 'Devi', TODAY, 'listed')], 'A-4 Devi 11-08'],
] as const)('a name opens %s', (_, typed, found, opened) => {
  expect(search(typed, found)).toEqual([opened && (typeof opened === 'string' ? opened : opened.patientInvoiceId), null]);
});

/**
 * A hidden invoice is unfinished by default, so these changes are needed to test the other reasons
 * one by one.
 */
const FINISHED = { isUnfinished: false };
const AWAITED = { ...FINISHED, isAwaited: true };
const UNLIKELY = { ...FINISHED, isUnlikely: true };

// The last value tells whether the listed invoice opens. A hidden one prevents this if it is of
// today or later, unfinished or awaited within the week, or a namesake's. Being unlikely lifts the
// first reasons, but not the last one.
test.each([
  ['today’s finished invoice of the same patient', invoice('A-9', 'Devi', TODAY, 'hidden', FINISHED), false],
  ['today’s invoice that no filter shows', invoice('A-9', 'Devika', TODAY, 'missing', FINISHED), false],
  ['an invoice of tomorrow, because the clock is slow', invoice('A-9', 'Devika', '2026-11-09', 'hidden', FINISHED), false],
  ['yesterday’s unfinished invoice', invoice('A-9', 'Devika', YESTERDAY, 'hidden'), false],
  ['an unlikely namesake', invoice('A-9', 'Devi (2)', TODAY, 'hidden', UNLIKELY), false],
  ['an unlikely invoice', invoice('A-9', 'Devika', TODAY, 'hidden', UNLIKELY), true],
  ['yesterday’s finished invoice', invoice('A-9', 'Devika', YESTERDAY, 'hidden', FINISHED), true],
  ['yesterday’s invoice that waits for a sample', invoice('A-9', 'Devika', YESTERDAY, 'hidden', AWAITED), false],
  ['last month’s invoice that waits for a sample', invoice('A-9', 'Devika', LAST_MONTH, 'hidden', AWAITED), true],
  ['an unfinished invoice of last month', invoice('A-9', 'Devika', LAST_MONTH, 'hidden'), true],
])('if the list hides %s, a name opens the listed invoice: %s', (_, hidden, opens) => {
  // The listed invoice comes first here although `found` starts with the hidden one.
  const shown = [exact.patientInvoiceId, hidden.patientInvoiceId];
  expect(search('devi', [hidden, exact])).toEqual(opens ? [exact.patientInvoiceId, null] : [null, shown]);
});

// In the first two cases, the best match is the hidden “Dev”, and a name never opens a hidden
// invoice. In the last, the only match is too old to be considered, so there is no best match, but
// it is still shown.
test.each([
  ['an unlikely patient with exactly the typed name', [invoice('A-9', 'Dev', TODAY, 'hidden', UNLIKELY), exact]],
  ['yesterday’s patient with exactly the typed name', [invoice('A-9', 'Dev', YESTERDAY, 'hidden', FINISHED), exact]],
  ['an old invoice, if no other one matches', [invoice('A-9', 'Devika', LAST_MONTH, 'hidden', UNLIKELY)]],
])('Enter after a name lists %s', (_, found) => {
  expect(search('dev', found)).toEqual([null, found.toReversed().map(({ patientInvoiceId }) => patientInvoiceId)]);
});
