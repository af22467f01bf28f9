import { expect, test } from 'vitest';
import { at, TODAY } from '../../page/made-up-invoices.ts';
import { type FoundInvoice, findMeant, type SearchedDays } from './find-meant.ts';

type Place = 'listed' | 'hidden' | 'missing';

/** `name` is the patient's name and id. A "hidden" invoice isn't in the list because of a filter, and the list can't show a "missing" one. */
const invoice = (dayNumber: string, name: string, day: string, place: Place, change: Partial<FoundInvoice> = {}) => ({
  patientInvoiceId: `${dayNumber} ${name} ${day.slice(5)}`,
  dayNumber,
  placedAt: at('10:00', day),
  patient: { id: name, name: name.replace(/ \(.*/, ''), phone: null },
  canShow: place !== 'missing',
  isUnfinished: place !== 'missing',
  place,
  ...change,
});

const YESTERDAY = '2026-11-07';
const DAYS: SearchedDays = { today: TODAY, labBusinessDay: TODAY, timeZone: 'Asia/Kolkata' };

const meant = (typed: string, found: readonly ReturnType<typeof invoice>[], days: Partial<SearchedDays> = {}) => {
  const listed = new Set(found.filter(({ place }) => place === 'listed').map(({ patientInvoiceId }) => patientInvoiceId));
  return findMeant(typed, found, listed, { ...DAYS, ...days }).map(({ patientInvoiceId }) => patientInvoiceId);
};

const NUMBERED = [
  invoice('A-003', 'Anu', '2026-10-31', 'listed'),
  invoice('A-003', 'Binu', '2026-11-01', 'listed'),
  invoice('A-003', 'Chitra', YESTERDAY, 'missing'),
  invoice('A-003', 'Devi', TODAY, 'listed'),
  invoice('A-004', 'Elsy', TODAY, 'hidden'),
  invoice('A-012', 'Faisal', YESTERDAY, 'listed'),
  invoice('B-004', 'Gita', TODAY, 'listed'),
];

test.each([
  ['today’s invoice and the unfinished one of the last week', 'A-003', {}, ['A-003 Devi 11-08', 'A-003 Binu 11-01']],
  [
    'older unfinished invoices too, if results may take weeks',
    '3',
    { maxDays: Infinity },
    ['A-003 Devi 11-08', 'A-003 Anu 10-31', 'A-003 Binu 11-01'],
  ],
  ['only the invoice of the chosen day', 'a-3', { labBusinessDay: YESTERDAY }, ['A-003 Chitra 11-07']],
  ['the invoices of two counters, even if a filter hides one', '4', {}, ['A-004 Elsy 11-08', 'B-004 Gita 11-08']],
  // Today's invoice may have been made on another computer and not be here yet.
  ['nothing if only an earlier day has it', 'A-012', {}, []],
])('a day number means %s', (_, typed, days, ids) => {
  expect(meant(typed, NUMBERED, days)).toEqual(ids);
});

test('a text like a day number also means the patient with exactly this phone number', () => {
  const phones = ['98470', '98470 12345'].map((phone, at) =>
    invoice(`A-00${at}`, phone, TODAY, 'listed', { patient: { id: phone, name: 'Anu', phone } }),
  );
  expect(meant('98-470', phones)).toEqual(['A-000 98470 11-08']);
});

test.each([
  [
    'the newest match',
    'de',
    [
      ['Devi', YESTERDAY, 'listed'],
      ['Deepa', TODAY, 'listed'],
    ],
    ['Deepa'],
  ],
  [
    'the exact match',
    'devi',
    [
      ['Devi', YESTERDAY, 'listed'],
      ['Devika', TODAY, 'listed'],
    ],
    ['Devi'],
  ],
  [
    'all patients with the same name',
    'de',
    [
      ['Devi (1)', TODAY, 'listed'],
      ['Devi (2)', YESTERDAY, 'missing'],
    ],
    ['Devi (1)', 'Devi (2)'],
  ],
  ['the only match, even if a filter hides it', 'de', [['Devi', TODAY, 'hidden']], ['Devi']],
  [
    'every match if a filter hides them all',
    'de',
    [
      ['Devi', TODAY, 'hidden'],
      ['Deepa', YESTERDAY, 'hidden'],
    ],
    ['Devi', 'Deepa'],
  ],
  [
    'the exact match, even if a filter hides them all',
    'devi',
    [
      ['Devika', TODAY, 'hidden'],
      ['Devi', YESTERDAY, 'hidden'],
    ],
    ['Devi'],
  ],
  [
    'a listed match rather than another one of the same day',
    'de',
    [
      ['Devi', TODAY, 'listed'],
      ['Deepa', TODAY, 'missing'],
    ],
    ['Devi'],
  ],
  [
    'today’s match too if only an old one is listed',
    'de',
    [
      ['Devi', YESTERDAY, 'listed'],
      ['Deepa', TODAY, 'missing'],
    ],
    ['Deepa', 'Devi'],
  ],
  [
    'today’s match too if a filter hides it, such as a report that was given out already',
    'de',
    [
      ['Devi', YESTERDAY, 'listed'],
      ['Deepa', TODAY, 'hidden'],
    ],
    ['Deepa', 'Devi'],
  ],
  [
    'an exact match too if it isn’t listed',
    'devi',
    [
      ['Devika', TODAY, 'listed'],
      ['Devi', YESTERDAY, 'missing'],
    ],
    ['Devika', 'Devi'],
  ],
  [
    'no old one that the list can’t show',
    'devi',
    [
      ['Devika', TODAY, 'listed'],
      ['Devi', '2026-06-12', 'missing'],
    ],
    ['Devika'],
  ],
] as const)('a name means %s', (_, typed, people, names) => {
  const found = people.map(([name, day, place], at) => invoice(`A-${at}`, name, day, place));
  expect(meant(typed, found).map(id => id.split(' ').slice(1, -1).join(' '))).toEqual(names);
});
