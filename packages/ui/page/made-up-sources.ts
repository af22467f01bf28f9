// The equipment and vendors that run the made-up lab's tests, and what the tests cost there. Changes are stored.
import type { Equipment, InvoicingSetup, TestSourceRateLine, VendorTestCost } from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { BLOOD_COUNT, FSH, HAEMOGLOBIN, OLD_TEST } from './made-up-catalog.ts';
import { INVOICING_SETUP, idOf } from './made-up-lab.ts';
import { refuse } from './refuse.ts';

/**
 * Derives both ids from one number, so `piece(1, …)` gets id `idOf(911)` and source id
 * `idOf(901)`. Number 5 would take the source id of the outlab, `idOf(905)`. Fields in `change`
 * are spread last and win over the defaults.
 */
const piece = (number: number, name: string, change: Partial<Equipment> = {}): Equipment => ({
  id: idOf(910 + number),
  sourceId: idOf(900 + number),
  name,
  kind: 'machine',
  brand: null,
  model: null,
  serial: null,
  purchasedOn: null,
  purchasePricePaise: null,
  warrantyUntil: null,
  vendorId: null,
  vendorName: null,
  notes: null,
  retired: false,
  ...change,
});

/**
 * The vendor's id and name repeat the second vendor in `VENDORS_SETUP`, so change them together.
 */
export const CELL_COUNTER = piece(1, 'Cell counter', {
  brand: 'Meridian',
  model: 'C5',
  serial: 'MC5-20831',
  purchasedOn: '2024-02-10',
  purchasePricePaise: 45_000_000,
  warrantyUntil: '2025-02-09',
  vendorId: idOf(932),
  vendorName: 'Malabar Scientific',
});
export const ANALYSER = piece(2, 'Biochemistry analyser', { brand: 'Northwind', warrantyUntil: '2030-01-01' });
export const OLD_ANALYSER = piece(3, 'Old analyser', { retired: true });
export const PIPETTE = piece(4, 'Pipette', { kind: 'tool' });
/**
 * This is the id as a vendor. Rates refer to the outlab by `OUTLAB_SOURCE` instead, and
 * `AT_OUTLAB` carries both.
 */
export const OUTLAB = { id: idOf(931), name: 'Periyar Reference Lab' };
/** The id that tests use to refer to the outlab above. */
const OUTLAB_SOURCE = idOf(905);

const CATEGORY = { voucherEntryCategoryId: null, retired: false };
const VENDOR = { phone: null, retired: false };

export const VENDORS_SETUP: InvoicingSetup = {
  ...INVOICING_SETUP,
  vendorCategories: [
    { id: idOf(941), name: 'Outlab', key: 'outlab', ...CATEGORY },
    { id: idOf(942), name: 'Equipment suppliers', key: 'supplier', ...CATEGORY },
  ],
  vendors: [
    { ...OUTLAB, categoryId: idOf(941), ...VENDOR },
    { id: idOf(932), name: 'Malabar Scientific', categoryId: idOf(942), ...VENDOR },
  ],
};

/** The cost of a test, by default on the cell counter. */
export const rateLine = (testId: string, costPaise: number, change: Partial<TestSourceRateLine> = {}): TestSourceRateLine => ({
  id: idOf(950),
  testId,
  sourceId: CELL_COUNTER.sourceId,
  costPaise,
  fromDay: '2026-01-01',
  note: null,
  sourceName: CELL_COUNTER.name,
  sourceKind: 'in-house',
  sourceRetired: false,
  vendorId: null,
  ...change,
});

/**
 * Replaces the in-house fields of `rateLine` together, so that no line mixes the outlab with the
 * cell counter. `as const` keeps `sourceKind` a literal type that fits the rate line.
 */
const AT_OUTLAB = {
  sourceId: OUTLAB_SOURCE,
  sourceName: OUTLAB.name,
  sourceKind: 'outlab',
  vendorId: OUTLAB.id,
} as const;

/**
 * These lines all share the default id `idOf(950)`, so tell them apart by test and source. The
 * blood count has three sources, one of them retired.
 */
const RATES = [
  rateLine(HAEMOGLOBIN.id, 4050),
  rateLine(BLOOD_COUNT.id, 12_000),
  rateLine(BLOOD_COUNT.id, 18_000, AT_OUTLAB),
  rateLine(BLOOD_COUNT.id, 9000, { sourceId: OLD_ANALYSER.sourceId, sourceName: OLD_ANALYSER.name, sourceRetired: true }),
  rateLine(FSH.id, 30_000, AT_OUTLAB),
];

/**
 * Copies the lists into local variables that the functions below share, so each call starts from
 * fresh data. Changes replace a list instead of altering it, which leaves `RATES` and the caller's
 * `pieces` as they were.
 */
export function sourceAnswers(pieces: readonly Equipment[] = [CELL_COUNTER, ANALYSER, OLD_ANALYSER, PIPETTE]) {
  let equipment = [...pieces];
  let rates = [...RATES];
  // Finds the source for a new rate. A `vendorId` gives the outlab whatever its value, and so does
  // equipment that isn't found. The search reads the current `equipment`, so a piece saved earlier
  // in the scene can be used.
  const placeOf = (sent: object): Partial<TestSourceRateLine> => {
    if ('vendorId' in sent) return AT_OUTLAB;
    const at = equipment.find(
      one => ('equipmentId' in sent && one.id === sent.equipmentId) || ('sourceId' in sent && one.sourceId === sent.sourceId),
    );
    return at ? { sourceId: at.sourceId, sourceName: at.name } : AT_OUTLAB;
  };
  return {
    listEquipment: () => equipment,
    saveEquipment: ({ id = idOf(919), ...sent }) => {
      // Without an id, the piece gets `idOf(919)`, which is also the id that `piece(9, …)` makes.
      const before = equipment.find(one => one.id === id) ?? piece(9, sent.name);
      // Drops undefined fields, which would otherwise overwrite stored values in the spread below.
      // Null stays, so a field can still be emptied.
      const given = Object.fromEntries(Object.entries(sent).filter(([, value]) => value !== undefined));
      const saved: Equipment = { ...before, ...given };
      equipment = [...equipment.filter(one => one.id !== id), saved];
      return saved;
    },
    getInvoicingSetup: VENDORS_SETUP,
    invoicingSetup: VENDORS_SETUP,
    saveVendor: ({ name, phone, retired }) => ({ id: idOf(939), name, phone, retired }),
    testSourceRates: testId => rates.filter(line => line.testId === testId),
    addTestSourceRate: ({ testId, costPaise, fromDay, ...place }) => {
      // Starting from five rates, the first one added gets `idOf(965)`. Rates are never removed,
      // so the number keeps growing.
      const added = rateLine(testId, costPaise, { id: idOf(960 + rates.length), fromDay, ...placeOf(place) });
      const isSameDay = (one: TestSourceRateLine) =>
        one.testId === testId && one.sourceId === added.sourceId && one.fromDay === fromDay;
      // `refuse` throws, so a duplicate is never stored. Another haemoglobin rate on the cell
      // counter from 2026-01-01 is refused, while one from the next day is added.
      if (rates.some(isSameDay)) return refuse('RATE_EXISTS');
      rates = [...rates, added];
      return added;
    },
    sourceTestCosts: sourceId =>
      [HAEMOGLOBIN, BLOOD_COUNT, FSH, OLD_TEST].flatMap(({ id, defaultSourceId, content }): VendorTestCost[] => {
        const rate = rates.find(line => line.testId === id && line.sourceId === sourceId);
        const isDefault = defaultSourceId === sourceId;
        // A test without a rate is still listed if this source is its default, with null for cost
        // and day.
        if (!rate && !isDefault) return [];
        const { costPaise = null, fromDay = null } = rate ?? {};
        return [{ testId: id, shortCode: content.shortCode, testName: content.name, costPaise, fromDay, isDefault }];
      }),
  } satisfies Answers;
}
