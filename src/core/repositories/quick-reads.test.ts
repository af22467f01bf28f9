// Some reads look only where an answer can lie. Here they are held against looking everywhere, on any records.
import {
  hasBalanceDue,
  inOpenWorkInvoices,
  type MoneyRecord,
  parsePatientInvoiceQuery,
  patientInvoiceAnswers,
} from '@orvane/application';
import type { ChangeEntry } from '@orvane/contracts';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import {
  cancellation,
  change,
  collect,
  handover,
  invoice,
  order,
  patient,
  payment,
  record,
  refund,
  release,
} from './records.fixture.ts';
import { searchForm } from './search-form.ts';
import { WorkInvoiceInputs } from './work-invoice-inputs.ts';

/** Runs `check` on a store of its own each time. */
async function onStores(runs: number, check: (store: ReturnType<typeof openTestStore>, data: fc.GeneratorValue) => void) {
  await fc.assert(
    fc.asyncProperty(fc.gen(), async data => {
      const store = openTestStore();
      try {
        check(store, data);
      } finally {
        store.close();
      }
    }),
    { numRuns: runs, endOnFailure: true }, // looking for a smaller failure would take minutes
  );
}

const instant = () => fc.integer({ min: 0, max: 30 }).map(minute => new Date(Date.UTC(2026, 10, 8, 9, minute)).toISOString());

test('the invoice search finds what a walk through all invoices finds', async () => {
  const names = ['Meera Nair', 'MEERA', 'Élodie', 'élodie 1234', 'Жанна', 'അവൻ', '50% _x', 'R1 Rao'];
  const phones = [null, '+91 98470-12345', '0484/2345', '(98) 47.01', '1234'];
  const numbers = fc
    .tuple(fc.constantFrom('R1', 'R12', 'A', '1A'), fc.constantFrom(1, 7, 12, 123, 1234, 98470))
    .map(([code, sequence]) => `${code}-081126-1430-${String(sequence).padStart(3, '0')}`);
  const queries = [
    ...['meera', 'ÉLODIE', 'жан', 'അവന\u0D4D\u200D', '%', '_x', 'rao', 'r1-7', 'R12-0123', '1a-12', '7', '12', '123', '1234'],
    ...['98470', '9847012', '984701', '0484', '0811261430', '14-30', 'r12-081126-1430-123', '1A-081126-1430-007'],
  ];
  await onStores(12, (store, data) => {
    const held = Array.from({ length: 30 }, (_, n) => {
      const person = patient(`p${n}`, { name: data(fc.constantFrom, ...names), phone: data(fc.constantFrom, ...phones) });
      const isHeld = data(fc.boolean);
      if (isHeld) store.tx.patients.save(person);
      const placed = invoice(`i${n}`, { number: data(() => numbers), placedAt: data(instant), patientId: person.id });
      store.tx.patientInvoices.savePatientInvoice(placed);
      return { placed, person: isHeld ? person : null };
    });
    const newestFirst = held
      .reverse()
      .sort((a, b) => (a.placed.placedAt < b.placed.placedAt ? 1 : a.placed.placedAt > b.placed.placedAt ? -1 : 0));
    for (const typed of queries) {
      const query = parsePatientInvoiceQuery(typed);
      const answers = newestFirst.filter(({ placed, person }) =>
        query?.kind === 'name'
          ? person && searchForm(person.name).toLowerCase().includes(searchForm(query.text).toLowerCase())
          : query && patientInvoiceAnswers(query, placed.number, person?.phone ?? null),
      );
      expect(
        store.labLists.findPatientInvoices({ query: typed, limit: 5 }).map(found => found.patientInvoiceId),
        typed,
      ).toEqual(answers.slice(0, 5).map(({ placed }) => placed.id));
    }
  });
});

test('the list of invoices that owe money leaves none out', async () => {
  await onStores(12, (store, data) => {
    const { patientInvoices } = store.tx;
    const paise = () => data(fc.constantFrom, 1, 30_000, 45_000, 49_999, 50_000, 55_000);
    const owing = Array.from({ length: 30 }, (_, n) => {
      const discountPaise = data(fc.constantFrom, 0, 5000);
      const taxRateBp = data(fc.constantFrom, 0, 333);
      const taxPaise = Math.round(((50_000 - discountPaise) * taxRateBp) / 10_000);
      const placed = invoice(`i${n}`, {
        placedAt: new Date(Date.UTC(2026, 10, 8, 9, n)).toISOString(),
        clientPays: data(fc.boolean) && data(fc.boolean),
        discountStatus: discountPaise ? 'pending' : 'none',
        ...{ discountPaise, taxRateBp, taxPaise, totalPaise: 50_000 - discountPaise + taxPaise },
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
      const kept = records.filter(() => data(fc.boolean));
      for (const kind of kept) patientInvoices.addPatientInvoiceEvent(kind);
      return hasBalanceDue(placed, kept) ? [placed.id] : [];
    });
    const listed = patientInvoices.list({ dueOnly: true, limit: 100 }).map(({ id }) => id);
    expect(listed).toEqual(owing.flat().reverse());
    expect(patientInvoices.list({ dueOnly: true, limit: 100, search: 'R1' }).map(({ id }) => id)).toEqual(listed);
  });
});

function sent({ db, tx }: TestStore, entry: ChangeEntry): void {
  tx.changes.append(entry);
  db.exec('DELETE FROM outbox');
}

test('the open band is what judging every earlier invoice gives, whatever happened since the last read', async () => {
  await onStores(15, (store, data) => {
    const { patientInvoices, lab } = store.tx;
    const inputs = new WorkInvoiceInputs(store.db);
    let made = 0;
    const invoices: string[] = [];
    const steps: ((id: string, key: string) => void)[] = [
      (id, key) => lab.saveOrder(order(`${key}-order`, id)),
      (id, key) => lab.addRecord(record(`${key}-c`, `${id}-order-test`, collect)),
      (id, key) => lab.addRecord(record(key, `${id}-order-test`, release(`${id}-c`, '90'))),
      (id, key) => lab.addPatientInvoiceHandover(handover(key, id, [`${id}-order-test`])),
      (id, key) => patientInvoices.addPatientInvoiceEvent(payment(key, id)),
      (id, key) => patientInvoices.addPatientInvoiceEvent(cancellation(key, id)),
      (id, key) => lab.addRecord(record(key, `${id}-order-test`, collect)),
      // An answer of the server takes the invoice's closed mark away, and after a flag's settlement all marks.
      id => sent(store, change('payment', 'patient-invoice', id)),
      () => sent(store, change('settlement', 'flag', 'f1')),
    ];
    for (let round = 0; round < 12; round++) {
      const id = `i${made++}`;
      patientInvoices.savePatientInvoice(invoice(id, { placedAt: new Date(Date.UTC(2026, 10, 8, 9, made)).toISOString() }));
      if (data(fc.boolean)) lab.saveOrder(order(`${id}-order`, id));
      if (data(fc.boolean)) {
        lab.addRecord(record(`${id}-c`, `${id}-order-test`, collect));
        lab.addRecord(record(`${id}-r`, `${id}-order-test`, release(`${id}-c`, '90')));
        lab.addPatientInvoiceHandover(handover(`${id}-h`, id, [`${id}-order-test`]));
      }
      invoices.push(id);
      data(fc.constantFrom, ...steps)(data(fc.constantFrom, ...invoices), `k${made++}`);

      const cancelled = (key: string) => patientInvoices.events(key).some(({ type }) => type === 'PatientInvoiceCancelled');
      const open = inputs.load(invoices).filter(input => !cancelled(input.patientInvoice.id) && inOpenWorkInvoices(input));
      const read = store.labLists.openWorkInvoices({ beforeDay: '2026-11-09', now: new Date(), sloAtRiskPercent: 80 });
      expect(read.map(line => line.patientInvoiceId)).toEqual(open.map(input => input.patientInvoice.id).reverse());
    }
  });
});
