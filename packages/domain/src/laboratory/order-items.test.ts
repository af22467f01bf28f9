/*
 * Checks how billed items become lab tests, which of two billed items already contains the other,
 * which source a test has, and which digits a typed phone number gives for WhatsApp. Most cases
 * are rows of input and expected output. The contents of packages come from callbacks written
 * here, so the cases need no catalogue, and no state passes from one case to the next.
 */
import type { TestSources } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import { type BilledItem, expandItems, findIncludingItem } from './order-items.ts';
import { minute } from './test-log.fixture.ts';
import { currentSource, sourcesOf } from './test-sources.ts';
import { whatsappNumber } from './whatsapp-number.ts';

it('creates each test once: for its own item, or else for the first package that contains it', () => {
  const item = (kind: BilledItem['kind'], itemId: string, priority: BilledItem['priority'] = 'routine') => ({
    kind,
    itemId,
    priority,
    patientInvoiceItemId: `line of ${itemId}`,
  });
  // B is in both packages, so it stays with `first` and its routine priority, although `second` is
  // urgent. A is left out of `first` because it is billed by itself further down. The package
  // `gone` has no entry here and adds nothing.
  const packages: Record<string, string[]> = { first: ['A', 'B'], second: ['B', 'C'] };
  const items = [
    item('package', 'first'),
    item('package', 'second', 'urgent'),
    item('test', 'A', 'stat'),
    item('package', 'gone'),
  ];
  // The order counts too: tests appear in the order in which they were first added, so A comes
  // last although `first` lists it before B.
  expect(expandItems(items, id => packages[id] ?? [])).toEqual([
    { testId: 'B', priority: 'routine', patientInvoiceItemId: 'line of first' },
    { testId: 'C', priority: 'urgent', patientInvoiceItemId: 'line of second' },
    { testId: 'A', priority: 'stat', patientInvoiceItemId: 'line of A' },
  ]);
});

it.each([
  ['test A', 'package AB', 'package AB'],
  ['package AB', 'test A', 'package AB'],
  ['package AB', 'package ABC', 'package ABC'],
  ['package ABC', 'test D', null],
  // Their shared test isn't all that either of them has.
  ['package AB', 'package BC', null],
  ['package A', 'test A', 'package A'],
  ['test A', 'package A', 'test A'],
  ['package ', 'test A', null],
  // The test x measures the values of A and B.
  ['test A', 'test x', 'test x'],
  ['test x', 'package A', 'test x'],
  ['test A', 'package xC', 'package xC'],
  ['package xA', 'test x', 'package xA'],
])('of %s and %s on one invoice, the other is already included in %s', (first, second, including) => {
  const items = [first, second].map(text => {
    const [kind, itemId = ''] = text.split(' ');
    return { kind: kind === 'test' ? ('test' as const) : ('package' as const), itemId };
  });
  // The letters of a package id are its tests, so "package xA" holds x and A, and "package " holds
  // none.
  const isPartOf = (id: string, larger: string) => larger === 'x' && 'AB'.includes(id);
  // Both items are looked up, and a lookup without a result adds nothing. The single expected
  // entry therefore also proves that two equal items don't each count as included in the other,
  // which would drop both.
  const found = items.flatMap(item => findIncludingItem(item, items, id => [...id], isPartOf) ?? []);
  expect(found.map(({ kind, itemId }) => `${kind} ${itemId}`)).toEqual(including === null ? [] : [including]);
});

describe('the source of a test', () => {
  const move = (sourceId: string, occurredAt: string, id: string) =>
    ({ type: 'LabTestSourceChanged', sourceId, occurredAt, id }) as const;
  const claimed = { type: 'LabTestClaimed', occurredAt: minute(9), id: 'z' } as const;

  // 15:29 at +05:30 is 09:59 UTC, and that move must count as the earlier one although it stands
  // last in the log. In the last row, B1 must rank above a2, whereas a plain comparison of
  // character codes would put the capital letter first.
  it.each([
    ['is the one saved at invoicing if the test was never moved', [claimed], 'stamped'],
    [
      'is that of the latest move, whatever the order of the log',
      [move('late', minute(0), 'a'), move('early', '2025-03-10T15:29:00+05:30', 'b')],
      'late',
    ],
    [
      'is that of the move with the higher id, if two have the same time',
      [move('higher', minute(0), 'B1'), move('lower', minute(0), 'a2')],
      'higher',
    ],
  ])('%s', (_, log, source) => expect(currentSource('stamped', log)).toBe(source));

  it('returns a copy of the sources to which a test may be moved', () => {
    const entry: TestSources = { testId: 'A', defaultSourceId: 'bench', sourceIds: ['bench', 'outlab'] };
    // Changes the returned list, then asks again with the same `entry`. If the list were shared,
    // "elsewhere" would show up in the second answer.
    sourcesOf('A', { testSources: [entry] })?.sourceIds.push('elsewhere');
    expect(sourcesOf('A', { testSources: [entry] })).toEqual({ defaultSourceId: 'bench', sourceIds: ['bench', 'outlab'] });
    expect(sourcesOf('B', { testSources: [entry] })).toBeNull();
    expect(sourcesOf('A', {})).toBeNull();
  });
});

describe('the phone number for WhatsApp', () => {
  it.each([
    ['98765 43210', '919876543210'],
    ['+91 98765-43210', '919876543210'],
    ['919876543210', '919876543210'],
    ['\u202A+91 98765 43210\u202C', '919876543210'],
    ['+65 8123 4567', null],
    ['+960 777 1234', null],
    ['+98765 43210', null],
    ['++919876543210', null],
    ['0 98765 43210', '919876543210'],
    ['9198765432', '919198765432'],
    ['91 484 2345678', '914842345678'],
    ['0484 2345678', null],
    ['5876543210', null],
    ['(98765) 43210', null],
    ['', null],
  ])('of %j is %s', (phone, digits) => expect(whatsappNumber(phone)).toBe(digits));
});
