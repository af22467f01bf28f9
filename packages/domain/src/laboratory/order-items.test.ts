import type { TestSources } from '@orvane/contracts';
import { describe, expect, it } from 'vitest';
import { type BilledItem, expandItems } from './order-items.ts';
import { minute } from './test-log.fixture.ts';
import { currentSource, sourcesOf } from './test-sources.ts';
import { whatsappNumber } from './whatsapp-number.ts';

it('opens each test once: from its own item, else from the first package that holds it', () => {
  const item = (kind: BilledItem['kind'], itemId: string, priority: BilledItem['priority'] = 'routine') => ({
    kind,
    itemId,
    priority,
    patientInvoiceItemId: `line of ${itemId}`,
  });
  const packages: Record<string, string[]> = { first: ['A', 'B'], second: ['B', 'C'] };
  const items = [
    item('package', 'first'),
    item('package', 'second', 'urgent'),
    item('test', 'A', 'stat'),
    item('package', 'gone'),
  ];
  expect(expandItems(items, id => packages[id] ?? [])).toEqual([
    { testId: 'B', priority: 'routine', patientInvoiceItemId: 'line of first' },
    { testId: 'C', priority: 'urgent', patientInvoiceItemId: 'line of second' },
    { testId: 'A', priority: 'stat', patientInvoiceItemId: 'line of A' },
  ]);
});

describe('where a test runs', () => {
  const move = (sourceId: string, occurredAt: string, id: string) =>
    ({ type: 'LabTestSourceChanged', sourceId, occurredAt, id }) as const;
  const claimed = { type: 'LabTestClaimed', occurredAt: minute(9), id: 'z' } as const;

  it.each([
    ['as stamped when nothing moved it', [claimed], 'stamped'],
    [
      'by the latest move, wherever it stands',
      [move('late', minute(0), 'a'), move('early', '2025-03-10T15:29:00+05:30', 'b')],
      'late',
    ],
    ['by the higher id at the same instant', [move('higher', minute(0), 'B1'), move('lower', minute(0), 'a2')], 'higher'],
  ])('%s', (_, log, source) => expect(currentSource('stamped', log)).toBe(source));

  it('gives a copy of the sources a test may move to', () => {
    const entry: TestSources = { testId: 'A', defaultSourceId: 'bench', sourceIds: ['bench', 'outlab'] };
    sourcesOf('A', { testSources: [entry] })?.sourceIds.push('elsewhere');
    expect(sourcesOf('A', { testSources: [entry] })).toEqual({ defaultSourceId: 'bench', sourceIds: ['bench', 'outlab'] });
    expect(sourcesOf('B', { testSources: [entry] })).toBeNull();
    expect(sourcesOf('A', {})).toBeNull();
  });
});

describe('the number that WhatsApp takes', () => {
  it.each([
    ['98765 43210', '919876543210'],
    ['+91 98765-43210', '919876543210'],
    ['919876543210', '919876543210'],
    ['\u202A+91 98765 43210\u202C', '919876543210'],
    ['+65 8123 4567', null],
    ['+960 777 1234', null],
    ['+98765 43210', null],
    ['++919876543210', null],
    ['09876543210', null],
    ['5876543210', null],
    ['(98765) 43210', null],
    ['', null],
  ])('of %j is %s', (phone, digits) => expect(whatsappNumber(phone)).toBe(digits));
});
