// Some queries read only the rows that can match. These tests compare them on random records with a search through everything.
import {
  hasBalanceDue,
  inOpenWorkInvoices,
  type MoneyRecord,
  parsePatientInvoiceQuery,
  patientInvoiceAnswers,
  stateOf,
  workInvoice,
} from '@orvane/application';
import type { ChangeEntry } from '@orvane/contracts';
import { isOneOfNames, isPartOfName } from '@orvane/domain';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import {
  cancellation,
  change,
  collect,
  DAY,
  handover,
  invoice,
  order,
  patient,
  payment,
  record,
  refund,
  release,
} from './records.fixture.ts';
import { WorkInvoiceLoader } from './work-invoice-loader.ts';

/** Runs `check` several times with random data, each time on a new store. */
async function onStores(runs: number, check: (store: ReturnType<typeof openTestStore>, data: fc.GeneratorValue) => void) {
  // `fc.gen()` lets `check` draw values while it runs, so a later draw can depend on what is
  // already stored.
  await fc.assert(
    fc.asyncProperty(fc.gen(), async data => {
      const store = openTestStore();
      try {
        check(store, data);
      } finally {
        store.close();
      }
    }),
    { numRuns: runs, endOnFailure: true }, // finding a smaller example of a failure would take minutes
  );
}

/**
 * Only 31 different minutes exist for 30 invoices, so several invoices often share one and the
 * order among equals is tested too.
 */
const instant = () => fc.integer({ min: 0, max: 30 }).map(minute => new Date(Date.UTC(2026, 10, 8, 9, minute)).toISOString());

test('the invoice search finds the same invoices as a search through all of them', async () => {
  // Holds cases that a plain text comparison gets wrong: capitals, accents, double spaces, other
  // scripts, and `%` and `_`, which are wildcards in a SQL `LIKE`.
  const names = ['Meera Nair', 'Meera  Rao', 'MEERA', 'Élodie', 'élodie 1234', 'Жанна', 'അവൻ', '50% _x', 'R1 Rao'];
  const phones = [null, '+91 98470-12345', '0 98470 12345', '98470 12345', '0484/2345', '(98) 47.01', '1234'];
  // Pads to at least three digits, so 7 becomes `007` and 1234 stays whole. There are 24
  // combinations for 30 invoices, so some numbers always repeat. The sequence 98470 also begins
  // some of the phone numbers, so one query can match either.
  const numbers = fc
    .tuple(fc.constantFrom('R1', 'R12', 'A', '1A'), fc.constantFrom(1, 7, 12, 123, 1234, 98470))
    .map(([code, sequence]) => `${code}-081126-1430-${String(sequence).padStart(3, '0')}`);
  const queries = [
    ...['meera', 'ÉLODIE', 'жан', 'അവന\u0D4D\u200D', '%', '_x', 'rao', 'r1-7', 'R12-0123', '1a-12', '7', '12', '123', '1234'],
    ...['meera rao', 'meera  nair'],
    ...['0 98470', '91 98470 12345'],
    ...['98470', '9847012', '984701', '0484', '0811261430', '14-30', 'r12-081126-1430-123', '1A-081126-1430-007'],
  ];
  await onStores(12, (store, data) => {
    // About half of the patients are not stored. Their invoices get `person: null` and can then be
    // found by number, but not by name or phone.
    const held = Array.from({ length: 30 }, (_, n) => {
      const person = patient(`p${n}`, { name: data(fc.constantFrom, ...names), phone: data(fc.constantFrom, ...phones) });
      const isHeld = data(fc.boolean);
      if (isHeld) store.tx.patients.save(person);
      const placed = invoice(`i${n}`, { number: data(() => numbers), placedAt: data(instant), patientId: person.id });
      store.tx.patientInvoices.savePatientInvoice(placed);
      return { placed, person: isHeld ? person : null };
    });
    // Reversing first matters because the sort is stable: of two invoices at the same minute, the
    // one saved later comes first. With `i3` and `i8` both at 09:05, `i8` precedes `i3`.
    const newestFirst = held
      .reverse()
      .sort((a, b) => (a.placed.placedAt < b.placed.placedAt ? 1 : a.placed.placedAt > b.placed.placedAt ? -1 : 0));
    for (const typed of queries) {
      const query = parsePatientInvoiceQuery(typed);
      const answers = newestFirst.filter(({ placed, person }) =>
        query?.kind === 'name'
          ? person && isPartOfName(query.text, [person.name])
          : query && patientInvoiceAnswers(query, placed.number, person?.phone ?? null),
      );
      // The limit counts twice for names: the newest five answers, and the newest five whose name
      // `isOneOfNames` accepts. If those are the 1st, 8th and 9th answers, seven invoices are
      // expected, because the set holds the 1st once.
      const ofNamed = query?.kind === 'name' ? answers.filter(({ person }) => isOneOfNames(typed, [person?.name])) : [];
      const kept = new Set([...answers.slice(0, 5), ...ofNamed.slice(0, 5)]);
      expect(
        store.labLists.findPatientInvoices({ query: typed, limit: 5 }).map(found => found.patientInvoiceId),
        typed,
      ).toEqual(answers.filter(answer => kept.has(answer)).map(({ placed }) => placed.id));
    }
  });
});

test('the list of unpaid invoices is complete', async () => {
  await onStores(12, (store, data) => {
    const { patientInvoices } = store.tx;
    // The amounts lie around the possible totals. Without tax, 45,000 pays a discounted invoice
    // exactly, 49,999 leaves 1 of the full 50,000 and 55,000 is too much.
    const paise = () => data(fc.constantFrom, 1, 30_000, 45_000, 49_999, 50_000, 55_000);
    const owing = Array.from({ length: 30 }, (_, n) => {
      const discountPaise = data(fc.constantFrom, 0, 5000);
      const taxRateBp = data(fc.constantFrom, 0, 333);
      // Tax is taken after the discount: (50,000 - 5,000) × 333 / 10,000 = 1498.5, rounded to
      // 1499, so the total is 46,499.
      const taxPaise = Math.round(((50_000 - discountPaise) * taxRateBp) / 10_000);
      const placed = invoice(`i${n}`, {
        placedAt: new Date(Date.UTC(2026, 10, 8, 9, n)).toISOString(),
        clientPays: data(fc.boolean) && data(fc.boolean),
        discountStatus: discountPaise ? 'pending' : 'none',
        discountPaise,
        taxRateBp,
        taxPaise,
        totalPaise: 50_000 - discountPaise + taxPaise,
      });
      patientInvoices.savePatientInvoice(placed);
      const { amountPaise: _amount, modeCode: _mode, ...decided } = payment(`d${n}`, placed.id);
      const records: MoneyRecord[] = [
        payment(`p${n}`, placed.id, { amountPaise: paise() }),
        payment(`q${n}`, placed.id, { amountPaise: paise() }),
        refund(`r${n}`, placed.id, { amountPaise: paise() }),
        cancellation(`c${n}`, placed.id),
        { ...decided, type: 'PatientInvoiceDiscountDecided', decision: data(fc.constantFrom, 'approved', 'refused') },
      ];
      // Each record is kept or dropped by itself, so odd sets occur too, such as a refund without
      // a payment or a decision about no discount.
      const kept = records.filter(() => data(fc.boolean));
      for (const kind of kept) patientInvoices.addPatientInvoiceEvent(kind);
      return { id: placed.id, owes: hasBalanceDue(placed, kept), isRefundDue: stateOf(placed, kept).refundDuePaise > 0 };
    }).reverse();
    const listed = patientInvoices.list({ dueOnly: true, limit: 100 }).map(({ id }) => id);
    expect(listed).toEqual(owing.flatMap(({ id, owes }) => (owes ? id : [])));
    const withRefunds = patientInvoices.list({ dueOnly: true, withRefundsDue: true, limit: 100 }).map(({ id }) => id);
    expect(withRefunds).toEqual(owing.flatMap(({ id, owes, isRefundDue }) => (owes || isRefundDue ? id : [])));
    expect(patientInvoices.list({ dueOnly: true, limit: 100, search: 'R1' }).map(({ id }) => id)).toEqual(listed);
  });
});

/**
 * Empties the whole outbox, not only the row of `entry`, so no change counts as unsent afterwards.
 */
function sent({ db, tx }: TestStore, entry: ChangeEntry): void {
  tx.changes.append(entry);
  db.exec('DELETE FROM outbox');
}

test('the lab’s lists are the same as if every invoice were read again', async () => {
  const at = { now: new Date('2026-11-09T09:00:00.000Z'), sloAtRiskPercent: 80 };
  const muchLater = new Date('2027-11-09T09:00:00.000Z');
  await onStores(15, (store, data) => {
    const { patientInvoices, lab } = store.tx;
    // Numbers both invoices and keys, so an id is never used twice: `i0`, `k1`, `i2`, `k3`.
    let made = 0;
    /** All records ever stored for each invoice, to store them again after the invoice was removed. */
    const records = new Map<string, (() => void)[]>();
    // Remembers the functions in the order they ran, so a replay saves an invoice before its order
    // and the order before the test's records. Setting an existing key leaves its place in the
    // map, so the keys stay in the order of placing.
    const keep = (id: string, ...stored: (() => void)[]) => {
      for (const record of stored) record();
      records.set(id, [...(records.get(id) ?? []), ...stored]);
    };
    const isHeld = (id: string) => patientInvoices.findPatientInvoice(id) !== null;
    const pay = (id: string, key: string) => patientInvoices.addPatientInvoiceEvent(payment(key, id));

    const works: ((id: string, key: string) => void)[] = [
      (id, key) => lab.saveOrder(order(`${key}-order`, id)),
      (id, key) => lab.addRecord(record(`${key}-c`, `${id}-order-test`, collect)),
      (id, key) => lab.addRecord(record(key, `${id}-order-test`, release(`${id}-c`, '90'))),
      (id, key) => lab.addPatientInvoiceHandover(handover(key, id, [`${id}-order-test`])),
      (id, key) => patientInvoices.addPatientInvoiceEvent(cancellation(key, id)),
      pay,
    ];
    const happenings: ((id: string) => void)[] = [
      // When the server responds to a change, the closed mark of its invoice is removed. After a flag's settlement, all marks are
      // removed.
      id => sent(store, change('payment', 'patient-invoice', id)),
      () => sent(store, change('settlement', 'flag', 'f1')),
      () => store.holding.removeOld(muchLater),
      () => {
        for (const [id, stored] of records) if (!isHeld(id)) for (const again of stored) again();
      },
    ];
    for (let round = 0; round < 15; round++) {
      const placed = `i${made++}`;
      // `made` is already raised here, so the minutes are 1, 3, 5 up to 29 and each new invoice is
      // the newest.
      const placedAt = new Date(Date.UTC(2026, 10, 8, 9, made)).toISOString();
      keep(
        placed,
        () => patientInvoices.savePatientInvoice(invoice(placed, { placedAt })),
        () => lab.saveOrder(order(`${placed}-order`, placed)),
      );
      if (data(fc.boolean)) {
        keep(
          placed,
          () => lab.addRecord(record(`${placed}-c`, `${placed}-order-test`, collect)),
          () => lab.addRecord(record(`${placed}-r`, `${placed}-order-test`, release(`${placed}-c`, '90'))),
          () => lab.addPatientInvoiceHandover(handover(`${placed}-h`, placed, [`${placed}-order-test`])),
          () => pay(placed, `${placed}-p`),
        );
      }
      // The choice is never empty, because the invoice placed in this round is still held.
      const some = data(fc.constantFrom, ...[...records.keys()].filter(isHeld));
      const key = `k${made++}`;
      const work = data(fc.constantFrom, ...works);
      if (data(fc.boolean)) keep(some, () => work(some, key));
      else data(fc.constantFrom, ...happenings)(some);

      // Reads by id from everything ever placed, so the expected lines don't depend on how the
      // lists pick their rows. Comparing in each round shows a difference right after the step
      // that caused it.
      const inputs = new WorkInvoiceLoader(store.db).load([...records.keys()]);
      const lines = (all: typeof inputs) => all.map(input => workInvoice(input, at));
      expect(store.labLists.page({ labBusinessDay: DAY, ...at })).toEqual(lines(inputs));
      // The page runs from the oldest invoice to the newest, the open list the other way round.
      // All invoices are from 8 November, so `beforeDay` with the 9th leaves out none.
      const open = inputs.filter(inOpenWorkInvoices).reverse();
      expect(store.labLists.openWorkInvoices({ beforeDay: '2026-11-09', ...at })).toEqual(lines(open));
    }
  });
});
