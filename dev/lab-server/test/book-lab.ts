// Sets up a small lab to test the accounting code. A list of log entries takes the place of the lab's server.
import { ChangeTestSource } from '@orvane/application';
import { EVENT_TYPES, type EventType, eventTypeSchemaVersion, type SyncedEntry } from '@orvane/contracts';
import { calendarDate, namesById } from '@orvane/domain';
import { openTestLab } from '../../../packages/application/test/lab.ts';
import * as small from '../../../packages/application/test/small-lab.ts';
import { type BookSetup, readBooks } from '../src/books/books.ts';
import { Records, type ServerPayloads } from '../src/books/records.ts';
import { daysOf } from '../src/day-book/months.ts';
import { dayBook } from '../src/day-book/report.ts';

const { id, SOURCES, TESTS } = small;

/** Creates the cost of a test at one machine or outside lab, valid from `fromDay`. */
const rate = (n: number, testId: string, sourceId: string, costPaise: number, fromDay: string) => ({
  id: id(n),
  testId,
  sourceId,
  costPaise,
  fromDay,
  note: null,
});
const testSourceRates: BookSetup['testSourceRates'] = [
  rate(701, TESTS.lipids, SOURCES.outlab, 41_000, '2025-01-01'),
  rate(702, TESTS.lipids, SOURCES.outlab, 63_000, '2025-04-01'),
  rate(703, TESTS.glucose, SOURCES.outlab, 4500, '2025-01-01'),
  rate(704, TESTS.haemoglobin, SOURCES.analyser, 2100, '2025-01-01'),
];

const catalog = {
  ...small.catalog,
  tests: small.catalog.tests.map(test => (test.id === TESTS.lipids ? { ...test, defaultSourceId: SOURCES.outlab } : test)),
};

export type BookLab = ReturnType<typeof openBookLab>;

export function openBookLab() {
  const lab = openTestLab({ catalog, invoicing: { taxRateBp: 500 } });
  const { clock } = lab;
  const { revision: _, invoiceCode, ...invoicing } = { ...small.invoicingSetup, taxRateBp: 500 };
  const computer = {
    id: small.COUNTER,
    name: 'Counter',
    tokenHash: '',
    createdAt: '',
    invoiceCode,
    blockedAt: null,
    retiredAt: null,
  };
  const sources = (small.reportSetup.sources ?? []).map(
    ({ id, vendorId, equipmentId }) => ({ id, vendorId, equipmentId }) as BookSetup['sources'][number],
  );
  const move = new ChangeTestSource({ ...lab.counter, reportSetup: lab.reportSetup });

  const log: SyncedEntry[] = [];
  let sent = 0;
  const take = (entry: Omit<SyncedEntry, 'serverSeq' | 'receivedAt' | 'skippable'>) =>
    log.push({ ...entry, skippable: false, serverSeq: String(log.length + 1), receivedAt: clock.now().toISOString() });
  const recordsWithout = (type?: EventType) => {
    const records = new Records();
    for (const entry of log) if (entry.type !== type) records.add(entry);
    return records;
  };

  return {
    ...lab,
    move,
    today: () => calendarDate(clock.now(), 'Asia/Kolkata'),

    /** Sends to the server everything that the front desk has recorded since the last call. */
    sync(): void {
      const pending = lab.store.outbox.pending();
      for (const entry of pending.slice(sent)) take({ ...entry, origin: 'computer' });
      sent = pending.length;
    },

    /** Adds an entry that the server itself writes to its log, such as the closing of a month. */
    write<Type extends EventType>(
      type: Type,
      payload: Type extends keyof ServerPayloads ? ServerPayloads[Type] : object,
      own?: string,
    ): void {
      const entryId = lab.ids.next();
      take({
        id: entryId,
        labId: small.LAB,
        labComputerId: null,
        actorId: small.CHITRA,
        aggregateType: EVENT_TYPES[type].aggregateType,
        aggregateId: own ?? entryId,
        type,
        schemaVersion: eventTypeSchemaVersion(type),
        baseVersion: 0,
        payload,
        occurredAt: clock.now().toISOString(),
        origin: 'server',
      });
    },

    closeMonth(month: string): void {
      this.write('MonthClosed', { month, resultPaise: dayBook(this.books(), daysOf(month)).netPaise });
    },

    /** The lab's bookkeeping. `without` leaves out all log entries of one type, as if they had never been written. */
    books: (without?: EventType) =>
      readBooks(recordsWithout(without), {
        invoicing,
        sources,
        testSourceRates,
        computers: [computer],
        timeZone: 'Asia/Kolkata',
        now: clock.now().toISOString(),
        staffNames: namesById(small.directory.staff),
      }),
  };
}
