/*
 * Checks the plain functions behind the choice of where a test runs and behind the records of
 * equipment: which vendors and sources are offered, how costs become rows, and how typed texts
 * become a request to save. The functions are called directly with made-up records, without a page
 * or a server. Many cases spread a changed field over such a record, so whatever a case doesn't
 * name keeps the record's value. Where the current day matters, it is passed in as text.
 */
import { describe, expect, test } from 'vitest';
import { BLOOD_COUNT, FSH } from '../../../page/made-up-catalog.ts';
import { ANALYSER, CELL_COUNTER, OLD_ANALYSER, OUTLAB, PIPETTE, rateLine, VENDORS_SETUP } from '../../../page/made-up-sources.ts';
import { supplierOptions } from './equipment-fields.tsx';
import { hasEnded, listedEquipment } from './equipment-list.ts';
import { type EquipmentTexts, equipmentRequest, fieldsOf, NEW_SUPPLIER } from './equipment-texts.ts';
import { sourceOptions, sourceRefOf } from './source-choice.ts';
import { COST_HELP, costOf, rowsOf } from './source-rows.ts';
import { EMPTY } from './use-source-kit.ts';
import { categoryIdOf, OUTLAB_KEY, SUPPLIER_KEY, vendorsIn } from './vendors.ts';

test('only active vendors in an active category are offered, sorted by name', () => {
  const [outlab, supplier] = VENDORS_SETUP.vendorCategories ?? [];
  const [periyar] = VENDORS_SETUP.vendors ?? [];
  if (!outlab || !supplier || !periyar) throw new Error('The made-up lab has no vendors');
  const { categoryId: _, ...unfiled } = periyar;
  // `b` is retired and `c` has no category, so neither may be offered. Anchor Labs comes after
  // Periyar here but first in the result, which proves the sorting.
  const vendors = [
    periyar,
    { ...periyar, id: 'a', name: 'Anchor Labs' },
    { ...periyar, id: 'b', retired: true },
    { ...unfiled, id: 'c' },
  ];
  const setup = { vendors, vendorCategories: [outlab, { ...supplier, retired: true }] };
  expect(vendorsIn(setup, OUTLAB_KEY).map(({ name }) => name)).toEqual(['Anchor Labs', OUTLAB.name]);
  // A retired category gives no id, just like a setup of null.
  expect([categoryIdOf(setup, OUTLAB_KEY), categoryIdOf(setup, SUPPLIER_KEY), categoryIdOf(null, OUTLAB_KEY)]).toEqual([
    outlab.id,
    undefined,
    undefined,
  ]);
});

test('the field for a test’s source offers only what is in use, and “New outlab…” only to users who may add vendors', () => {
  const kit = { ...EMPTY, equipment: [OLD_ANALYSER, CELL_COUNTER], outlabs: [OUTLAB] };
  // The empty object has no `saveVendor`, so “New outlab…” is missing while “New equipment…”
  // stays.
  const options = sourceOptions(kit, {});
  expect(options.map(({ label }) => label)).toEqual(['Cell counter', OUTLAB.name, 'New equipment…']);
  // The entry for making new equipment isn't a source yet, so its value must not turn into a
  // reference.
  expect(options.map(({ value }) => sourceRefOf(value))).toEqual([
    { equipmentId: CELL_COUNTER.id },
    { vendorId: OUTLAB.id },
    undefined,
  ]);
});

describe('the sources of a test', () => {
  const today = '2026-02-01';
  // Keeps four columns of a row. A missing rate becomes null, which stays distinct from a cost of
  // 0.
  const rows = (...asked: Parameters<typeof rowsOf>) =>
    rowsOf(...asked).map(({ name, kind, rate, retired }) => [name, kind, rate?.costPaise ?? null, retired]);

  test('are listed once each, the default first, with the cost that applies today', () => {
    // The line of 400 starts on 1 March, after `today`, so A lab counts with 300. Its two lines
    // still give one row.
    const at = { sourceId: 'x', sourceName: 'A lab', sourceKind: 'outlab' } as const;
    const rates = [
      rateLine(BLOOD_COUNT.id, 300, at),
      rateLine(BLOOD_COUNT.id, 400, { ...at, fromDay: '2026-03-01' }),
      rateLine(BLOOD_COUNT.id, 100),
    ];
    expect(rows(BLOOD_COUNT, rates, EMPTY, today)).toEqual([
      ['Cell counter', 'in-house', 100, false],
      ['A lab', 'outlab', 300, false],
    ]);
  });

  // Each case takes away the clue that decided the one before: first the matching equipment, then
  // the stored name, then the kind. FSH is outsourced, so without a name it still reads “Outlab”.
  test.each([
    ['the equipment that runs the test', { defaultSourceId: OLD_ANALYSER.sourceId }, ['Old analyser', 'in-house', null, true]],
    ['the name stored with the test', {}, ['Periyar Reference Lab', 'outlab', null, false]],
    ['its kind', { defaultSourceName: null }, ['Outlab', 'outlab', null, false]],
    ['nothing, if nothing is known', { defaultSourceName: null, outsourced: false }, ['Where it runs now', null, null, false]],
  ])('name the default source without a cost after %s', (_, change, row) => {
    expect(rows({ ...FSH, ...change }, [], { equipment: [OLD_ANALYSER] }, today)).toEqual([row]);
  });

  // Zero is a real cost, but an empty text is refused instead of being read as zero. ₹1,200.50
  // becomes 120,050 paise; a third decimal is refused because paise are whole.
  test.each([
    ['0', { costPaise: 0, fromDay: today }],
    ['₹1,200.50', { costPaise: 120_050, fromDay: today }],
    ['12.345', COST_HELP],
    ['', COST_HELP],
  ])('read the typed cost “%s”', (text, cost) => {
    expect(costOf(text, today)).toEqual(cost);
  });
});

describe('equipment', () => {
  // Returns the refusal's message, or null if the request is accepted.
  const problemOf = (change: Partial<EquipmentTexts>, seesCosts = true) => {
    const request = equipmentRequest({ ...fieldsOf(ANALYSER), ...change }, ANALYSER, seesCosts);
    return 'problem' in request ? request.problem : null;
  };
  // The two dates are compared only if both are given, and a warranty that ends on the day of
  // purchase passes.
  test.each([
    [{ name: ' ' }, 'Enter the equipment’s name.'],
    [{ vendorId: NEW_SUPPLIER }, 'Save the new supplier first, or choose another.'],
    [{ price: '12.345' }, 'The purchase price is in rupees, such as 250000 or 1250.50.'],
    [{ purchasedOn: '2026-01-02', warrantyUntil: '2026-01-01' }, 'The warranty may not end before the purchase.'],
    [{ purchasedOn: '2026-01-02', warrantyUntil: '2026-01-02' }, null],
    [{ purchasedOn: '', warrantyUntil: '2026-01-01' }, null],
  ])('with the change %j is refused with the message %j', (change, problem) => {
    expect(problemOf(change)).toBe(problem);
  });

  test('is saved with all its fields: emptied ones become null, and notes become one line', () => {
    // Indian digit grouping is accepted: ₹2,50,000 is 250,000 rupees, so 25,000,000 paise.
    const texts = { ...fieldsOf(CELL_COUNTER), brand: ' ', price: '₹2,50,000', notes: 'Serviced\nin May' };
    expect(equipmentRequest(texts, CELL_COUNTER, true)).toEqual({
      id: CELL_COUNTER.id,
      name: 'Cell counter',
      kind: 'machine',
      brand: null,
      model: 'C5',
      serial: 'MC5-20831',
      purchasedOn: '2024-02-10',
      warrantyUntil: '2025-02-09',
      vendorId: CELL_COUNTER.vendorId,
      notes: 'Serviced in May',
      purchasePricePaise: 25_000_000,
      retired: false,
    });
  });

  test('keeps its price if the user who saves it may not see costs', () => {
    // The key must be absent, not null, because null is how an emptied field is sent.
    expect(equipmentRequest({ ...fieldsOf(CELL_COUNTER), price: 'x' }, CELL_COUNTER, false)).not.toHaveProperty(
      'purchasePricePaise',
    );
  });

  test('keeps its supplier in the choices, even if that one is no longer offered', () => {
    expect(supplierOptions(CELL_COUNTER, [], false).map(({ label }) => label)).toEqual(['None', 'Malabar Scientific']);
    // A supplier that is in the list appears once, under the list's name instead of the one stored
    // with the equipment.
    const known = [{ id: CELL_COUNTER.vendorId ?? '', name: 'Malabar' }];
    expect(supplierOptions(CELL_COUNTER, known, true).map(({ label }) => label)).toEqual(['None', 'Malabar', 'New supplier…']);
  });
});

// The search ignores case and outer spaces and finds part of a serial number: “c5-208” is inside
// MC5-20831.
test.each([
  [{ order: 'kind' as const }, ['Biochemistry analyser', 'Cell counter', 'A pipette', 'Old analyser']],
  [{}, ['A pipette', 'Biochemistry analyser', 'Cell counter', 'Old analyser']],
  [{ words: ' c5-208 ' }, ['Cell counter']],
  [{ show: 'retired' as const }, ['Old analyser']],
])('the equipment list with the view %j shows %j', (view, names) => {
  // The pieces go in in an order that matches no expected result. `view` is spread last so that it
  // replaces the defaults.
  const listed = listedEquipment([OLD_ANALYSER, { ...PIPETTE, name: 'A pipette' }, CELL_COUNTER, ANALYSER], {
    show: null,
    words: '',
    order: 'name',
    ...view,
  });
  expect(listed.map(({ name }) => name)).toEqual(names);
});

test('a warranty still applies on its last day', () => {
  expect(['2029-12-31', '2030-01-01', '2030-01-02'].map(today => hasEnded(ANALYSER, today))).toEqual([false, false, true]);
});
