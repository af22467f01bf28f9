/*
 * Checks which patients a list or search returns, and in which order, against a store that is
 * opened anew for each test. The tests save patients, give some of them visits by saving invoices,
 * and compare the ids that come back. Two orders are at work: one decides who fits within the
 * limit, by quality of the match and then by newest visit, and the other arranges the chosen
 * patients as they were stored. So many tests repeat a search with a small limit, which shows the
 * ranking that a longer list hides.
 */
import type { PatientState } from '@orvane/domain';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { cancellation, invoice, patient } from './records.fixture.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

/**
 * The ids alone show both the choice and the order. `store` is read at each call, so this works
 * with the store of the current test.
 */
const found = (search?: string, limit = 10) => store.tx.patients.list({ search, limit }).map(({ id }) => id);

test('an edited patient keeps their place in the list', () => {
  const { patients } = store.tx;
  patients.save(patient('a'));
  patients.save(patient('b'));
  // Every field differs from what a plain insert of `a` would need to keep: the birth date is
  // split into three columns and rebuilt on reading, so the whole record is compared, not just the
  // name.
  const edited: PatientState = {
    id: 'a',
    labId: 'lab-2',
    version: 2,
    name: 'Renamed',
    sex: 'other',
    birth: { year: 1981, month: 4, day: 2 },
    phone: '98470 12345',
    address: 'Fort Road',
  };
  patients.save(edited);
  expect(patients.findById('a')).toEqual(edited);
  // Without visits, the list follows the rowid. Deleting and inserting the row again would give
  // `a` a new rowid and move it behind `b`.
  expect(found()).toEqual(['a', 'b']);
  expect(found('renamed')).toEqual(['a']);
});

test('if not all patients fit, those seen last are listed, in the order they were stored', () => {
  const { patients, patientInvoices } = store.tx;
  for (const id of ['a', 'b', 'c', 'd', 'e']) patients.save(patient(id));
  // The index is the hour of the visit. `unheld` has no patient row, so the join leaves it out,
  // and `e` comes twice but may take only one place.
  const visits = ['b', 'e', 'c', 'unheld', 'e', 'd'];
  for (const [hour, patientId] of visits.entries()) {
    patientInvoices.savePatientInvoice(invoice(`i${hour}`, { patientId, placedAt: `2026-11-08T0${hour}:00:00.000Z` }));
  }
  patientInvoices.addPatientInvoiceEvent(cancellation('x', 'i5'));
  // The newest visit is that of `d`, but it was cancelled. Next come `e` at hour 4 and `c` at hour
  // 2, shown in stored order. With a limit of 4, `b` follows, and the last place goes to `a`, the
  // first stored patient without a counted visit.
  expect(found('', 2)).toEqual(['c', 'e']);
  expect(found('', 4)).toEqual(['a', 'b', 'c', 'e']);
});

test('if not all patients fit, a search lists those with the newest visits, then those stored last', () => {
  const { patients, patientInvoices } = store.tx;
  for (const id of ['a', 'b', 'c', 'd', 'e', 'f']) patients.save(patient(id, { name: `Anu ${id}` }));
  patients.save(patient('other'));
  // A search ranks by `labBusinessDay`, while the list without a search text ranks by `placedAt`,
  // so this test sets the other field.
  const visits = { b: '2026-11-07', a: '2026-11-08', c: '2026-11-09', other: '2026-11-09' };
  for (const [n, [patientId, labBusinessDay]] of Object.entries(visits).entries()) {
    patientInvoices.savePatientInvoice(invoice(`i${n}`, { patientId, labBusinessDay }));
  }
  // `i2` is the visit of `c`, which then counts as a patient without visits. The ranking is `a`,
  // `b`, then `f` down to `c`, so a limit of 3 gives `a`, `b` and `f`.
  patientInvoices.addPatientInvoiceEvent(cancellation('x', 'i2'));
  expect(found('anu', 1)).toEqual(['a']);
  expect(found('anu', 3)).toEqual(['a', 'b', 'f']);
  expect(found('anu')).toEqual(['a', 'b', 'c', 'd', 'e', 'f']);
});

test.each([
  ['anu', 'named'],
  [' ANU ', 'named'],
  ['0484 222', 'phone'],
  ['0484222', 'phone'],
  ['+91 0484-222', 'phone'],
])('%j first finds the patient with exactly this name or phone, however many others contain it', (search, id) => {
  const { patients, patientInvoices } = store.tx;
  patients.save(patient('early', { name: 'Anupama', phone: '0484 2221' }));
  // Without its gaps this phone is `+910484222`, which is `+91` followed by the digits 0484222.
  // The phones of `early` and `late` have one more digit, so they only contain the typed number.
  patients.save(patient('phone', { name: 'Ravi', phone: '+91 0484 22-2' }));
  patients.save(patient('named', { name: 'Anu', phone: null }));
  patients.save(patient('late', { name: 'Anumol', phone: '0484 2223' }));
  // The visit would put `late` first if an exact match didn't rank higher. In the full list the
  // exact match also moves ahead of `early`, which was stored before it.
  patientInvoices.savePatientInvoice(invoice('i', { patientId: 'late' }));
  expect(found(search, 1)).toEqual([id]);
  expect(found(search)).toEqual([id, 'early', 'late']);
});

describe('a mobile number is found whether a 0 or 91 was typed or stored before it, or neither', () => {
  const phones = ['98470 12345', '0 98470-12345', '91 98470 12345', '+919847012345'];

  test.each([
    ['98470 12345', phones],
    ['0 98470 12345', phones],
    ['91 98470 12345', phones],
    ['0 9847', [...phones, '91984 70123', '0484 222, 98470 12345']],
    // The number may not be complete, so 91 can be its beginning.
    ['91984 7', ['91 98470 12345', '+919847012345', '91984 70123']],
  ])('%s finds %j', (typed, right) => {
    const { patients } = store.tx;
    for (const phone of [...phones, '91984 70123', '0484 222, 98470 12345']) patients.save(patient(phone, { phone }));
    // The limit is part of the check. `0484 222, 98470 12345` contains the number typed in the
    // first row too, but it ranks below the four phones that consist of nothing else, so a limit
    // of 4 leaves it out.
    expect(found(typed, right.length)).toEqual(right);
  });
});

test.each([
  ['09304', ['98765 09304', '0 93042 11111']],
  ['093042', ['98760 93042', '0 93042 11111', '+91 93042-11111', '0484 222, 93042 11111']],
])('the typed 0 of %s is part of the number or a prefix: finds %j', (typed, right) => {
  // The added numbers are near misses. `98793 04211` and `98304 93042` contain 93042 only after
  // another digit that isn't 0, and `93040 11111` begins with 9304 but goes on with 0.
  for (const phone of [...right, '98793 04211', '98304 93042', '93040 11111']) store.tx.patients.save(patient(phone, { phone }));
  expect(found(typed)).toEqual(right);
});

test.each([
  ['mini', 'K.Mini Thomas', 'Ammini', 'Ammini'],
  ['mini t', 'Rao Mini Thomas', 'Ammini Thomas', 'Ammini Thomas'],
  ['984', 'Ravi', '98470', 'Jose984'],
])('%j finds a match at the start of a word or in the phone number before newer patients', (search, name, phone, other) => {
  const { patients, patientInvoices } = store.tx;
  patients.save(patient('other', { name: other, phone: null }));
  patients.save(patient('meant', { name, phone }));
  // The visit favours `other`, which contains the text only inside a word. `meant` has no visit,
  // so it can win a limit of 1 only if the start of a word or the phone number counts for more.
  patientInvoices.savePatientInvoice(invoice('i', { patientId: 'other' }));
  expect(found(search, 1)).toEqual(['meant']);
});

// SQLite's `LIKE` ignores case only for ASCII letters. The other scripts, combined accents and
// double spaces here match because the name is stored in its search form and the typed text is
// converted in the same way.
test.each([
  ['José', 'José', ['Jose', 'Joseph', 'Josh']],
  ['JOSÉ', 'Jose\u0301', ['Josephine']],
  ['jose\u0301', 'José', ['Joseph']],
  ['élodie rao', 'Élodie Rao', ['Emil', 'Élodie']],
  ['ΜΑΡΙΑ', 'Μαρια', ['Μιχάλης', 'Μαριαννα']],
  ['жанна', 'Жанна', ['Жорж', 'Женя']],
  ['അവൻ', 'അവന\u0D4D\u200D', ['അവന്', 'അവനി']],
  ['biju nair', 'Biju  Nair', ['Biju K Nair']],
  ['Biju  Nair', 'Biju Nair', ['Bijunair']],
])('%s finds only the patient %s', (typed, name, others) => {
  const { patients } = store.tx;
  patients.save(patient('named', { name }));
  for (const [n, other] of others.entries()) patients.save(patient(`other ${n}`, { name: other }));
  expect(found(typed)).toEqual(['named']);
});

test('on request, names with every typed word in any order follow the direct matches', () => {
  const { patients, patientInvoices } = store.tx;
  const names = {
    initial: 'Anu R Pillai',
    other: 'Anu Nair',
    first: 'K Pillai Anu',
    direct: 'Sanu Pillai',
    late: 'Anu K Pillai',
  };
  for (const [id, name] of Object.entries(names)) patients.save(patient(id, { name, phone: null }));
  patientInvoices.savePatientInvoice(invoice('i', { patientId: 'initial' }));
  const list = (search: string, limit = 10) => store.tx.patients.list({ search, limit, inAnyOrder: true }).map(({ id }) => id);
  // Only `Sanu Pillai` contains the typed text as it stands. The patients who merely have both
  // words are looked up if places are still free, so with a limit of 1 they don't appear at all.
  expect(list('anu pillai')).toEqual(['direct', 'initial', 'first', 'late']);
  expect(list('anu pillai', 1)).toEqual(['direct']);
  expect(list('anu pillai', 2)).toEqual(['direct', 'initial']);
  expect(list(' PILLAI  k anu')).toEqual(['first', 'late']);
  expect(list('R. Anu Pillai')).toEqual(['initial']);
  expect(list('k.anu')).toEqual(['first', 'late']);
  // The `%` is escaped and stands for itself. As a wildcard it would match every name with `anu`.
  expect(list('anu %')).toEqual([]);
  expect(found('anu pillai')).toEqual(['direct']);
});

test.each([
  ['Mr Kiran Nair', ['kiran']],
  ['mr kiran', ['kiran', 'saji']],
  ['Mrs Anu', ['anu', 'longer']],
  ['KP Deepa', ['dots', 'deepak', 'gaps']],
])('%j finds the patients with other titles or other signs between initials', (search, ids) => {
  const names = {
    deepak: 'KP Deepak',
    longer: 'Anupama',
    gaps: 'Dr. K P Deepa Das',
    dots: 'K.P. Deepa',
    apart: 'Asok P Deepak',
    kiran: 'Kiran Nair',
    saji: 'Saji Kiran',
    anu: 'Ms. Anu',
  };
  for (const [id, name] of Object.entries(names)) store.tx.patients.save(patient(id, { name, phone: null }));
  // The order matters: `dots` is stored after `deepak` and `gaps`, but comes first because its
  // whole name is the typed one apart from the full stops.
  expect(store.tx.patients.list({ search, limit: 10, inAnyOrder: true }).map(({ id }) => id)).toEqual(ids);
});

test('on request, a search adds matches that the list leaves out, without changing the list', () => {
  const { patients, patientInvoices } = store.tx;
  const names = { first: 'Anu Pillai', late: 'Anu Nair', seen: 'Anu Das', apart: 'Pillai K Anu' };
  for (const [id, name] of Object.entries(names)) patients.save(patient(id, { name, phone: null }));
  patientInvoices.savePatientInvoice(invoice('i', { patientId: 'seen' }));
  const list = (search: string, limit: number, extra: number) =>
    patients.list({ search, limit, extra, inAnyOrder: true }).map(({ id }) => id);
  // The patient with a visit matches best. The list shows patients in the order they were stored.
  expect(list('anu', 2, 0)).toEqual(['seen', 'apart']);
  // The ranking for `anu` is `seen`, `apart`, `late`, `first`. The first two fill the limit, and
  // one extra adds `late`. With room for both, the extras appear in stored order, so `first` comes
  // before `late`.
  expect(list('anu', 2, 1)).toEqual(['seen', 'apart', 'late']);
  expect(list('anu', 2, 9)).toEqual(['seen', 'apart', 'first', 'late']);
  expect(list('anu', 4, 1)).toHaveLength(4);
  expect(list('anu pillai', 1, 0)).toEqual(['first']);
  expect(list('anu pillai', 1, 1)).toEqual(['first', 'apart']);
});

test('a patient whose whole name is typed is found even among more than 10,000 matches', () => {
  const { patients } = store.tx;
  patients.save(patient('named', { name: 'Anu' }));
  // Together with `named` there are 10,001 matches, and `named` is the oldest. The search compares
  // the 10,000 newest, so only the separate lookup of whole names can find it. If that number is
  // raised, this loop has to grow with it.
  for (let n = 0; n < 10_000; n++) patients.save(patient(`p${n}`, { name: 'Anupama' }));
  expect(found('anu', 1)).toEqual(['named']);
});

describe('a search', () => {
  const atomic = 'അവൻ';
  const spelledOut = 'അവന\u0D4D\u200D';

  // Some rows are traps. `a_b` must not find `axb`, and `98411` has its digits in the right order
  // within 98470 11 but not next to each other. `9847011 B` isn't a phone number, and blanks alone
  // count as no search.
  test.each([
    ['100%', ['percent']],
    ['a_b', ['underscore']],
    ['\\', ['backslash']],
    ['MEERA', ['named']],
    ['\u2068Meera\u2069', ['named']],
    ['meera 100 a', ['named']],
    ['9847', ['phone']],
    ['9847011', ['phone']],
    [' 98-47 0-11 ', ['phone']],
    ['+91 98470-11', ['phone']],
    ['\u2068+91 98470 11\u2069', ['phone']],
    ['98411', []],
    ['9847011 B', []],
    [atomic, ['atomic', 'spelled']],
    [spelledOut, ['atomic', 'spelled']],
    ['  ', ['percent', 'underscore', 'backslash', 'named', 'phone', 'atomic', 'spelled']],
    ['nobody', []],
  ])('for %j finds the right patients', (search, ids) => {
    const names = { percent: '100% B', underscore: 'a_b', backslash: 'c\\d', named: 'Meera  100 axb', phone: 'P' };
    for (const [id, name] of Object.entries(names)) {
      store.tx.patients.save(patient(id, { name, phone: id === 'phone' ? '+91 98470 11' : null }));
    }
    store.tx.patients.save(patient('atomic', { name: atomic }));
    store.tx.patients.save(patient('spelled', { name: spelledOut }));
    expect(found(search)).toEqual(ids);
  });
});
