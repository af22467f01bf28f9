/*
 * Tests how the lab repository reads back what it stored, and which result it takes as a patient's
 * previous one. A new store is opened before each test and closed after it. In the group about
 * previous results, `visit` creates an invoice with a released result, `sendFromServer` adds a
 * result known from the server, and `previous` asks for the result before a given time. Records
 * refer to each other by id: a release names its collection, and a revision names its release.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { openTestStore, type TestStore } from '../db/testing.ts';
import { saveEarlierResults } from './earlier-results.ts';
import { AT, cancellation, collect, copiedTest, handover, invoice, order, record, release, revise } from './records.fixture.ts';

let store: TestStore;
beforeEach(() => {
  store = openTestStore();
});
afterEach(() => store.close());

test('orders are read as they were stored, the earliest opened first', () => {
  const { lab } = store.tx;
  const [only] = order('o1', 'i1').tests;
  if (!only) throw new Error('The fixture has a test');
  // Saved in the reverse of the expected sequence, so returning them as inserted would fail. In
  // the last order, test `z` comes before `y`, which shows that the position counts and not the
  // id. Its price of 0 must not turn into a missing price.
  const orders = [
    order('late', 'i1', { openedAt: '2026-11-08T14:31:00+05:30' }), // 09:01 in UTC
    order('b', 'i1', { patient: { sex: 'male', age: { value: 3, unit: 'months' } } }),
    order('a', 'i1', {
      tests: [
        { ...only, id: 'z', listPricePaise: 0 },
        { ...only, id: 'y' },
      ],
    }),
  ];
  for (const opened of orders) lab.saveOrder(opened);
  expect(lab.ordersOfPatientInvoice('i1')).toStrictEqual([orders[2], orders[1], orders[0]]);
  expect(lab.orderOfTest('y')).toStrictEqual(orders[2]);
  // Ids are case-sensitive: `A` doesn't find order `a`.
  expect([lab.orderOfTest('x'), lab.holdsOrder('a'), lab.holdsOrder('A')]).toEqual([null, true, false]);
});

test('records, choices and handovers are read in the order stored, even if their order hasn’t arrived yet', () => {
  const { lab } = store.tx;
  // The release is stored before the collection it refers to, and `z` before `y`. Sorting by id or
  // following the references would both give another sequence.
  const records = [record('z', 't', release('y', '90')), record('y', 't', collect, '2026-11-08T10:00:00.000Z')];
  for (const kept of records) lab.addRecord(kept);
  expect(lab.records('t')).toStrictEqual(records);
  // `staffId` has its own column, so the body must not hold it a second time.
  expect(JSON.parse(store.db.prepare<[], string>('SELECT body FROM lab_test_log').pluck().get() ?? '')).not.toHaveProperty(
    'staffId',
  );
  const choice = { id: 'c', labTestId: 't', chosenHeadId: 'z', supersededHeadIds: ['y'], staffId: null, chosenAt: AT };
  lab.addChainChoice(choice);
  expect(lab.chainChoices('t')).toStrictEqual([choice]);
  lab.addPatientInvoiceHandover(handover('h', 'i1', ['t']));
  expect(lab.patientInvoiceHandovers('i1')).toStrictEqual([handover('h', 'i1', ['t'])]);
});

describe('the previous result', () => {
  /** An invoice placed at the hour `placed`, with a result released at the hour `released`. */
  const visit = (n: number, placed: number, released: number, value: string) => {
    // All ids follow from `n`: `visit(2, …)` creates invoice `i2`, order `o2`, collection `c2` and
    // release `r2`, both logged for test `o2-test`.
    const { patientInvoices, lab } = store.tx;
    patientInvoices.savePatientInvoice(invoice(`i${n}`, { placedAt: at(placed) }));
    lab.saveOrder(order(`o${n}`, `i${n}`));
    lab.addRecord(record(`c${n}`, `o${n}-test`, collect));
    lab.addRecord(record(`r${n}`, `o${n}-test`, release(`c${n}`, value), at(released)));
  };
  // Hours before ten must be passed as text, such as '09', because a number isn't padded to two
  // digits.
  const at = (hour: number | string) => `2026-11-08T${hour}:00:00.000Z`;
  const previous = (placedAt: string, code = 'GLU') => store.tx.lab.previousResult('patient', copiedTest.testId, code, placedAt);
  const sendFromServer = (value: string, releasedAt: string, placedAt?: string) =>
    saveEarlierResults(store.db, 'patient', [{ testId: copiedTest.testId, code: 'GLU', value, releasedAt, placedAt }]);

  test('is the one of the latest earlier invoice, whenever it was released or revised', () => {
    // The later invoice is saved first, so the sequence of saving can't decide.
    visit(2, 12, 20, '120');
    visit(1, 10, 13, '100');
    // This revision is newer than any record of visit 2. It may change the value of visit 1 from
    // 100 to 101, but not the time at which visit 1 counts.
    store.tx.lab.addRecord(record('v1', 'o1-test', revise('r1', '101'), at(21)));
    // The limit is exclusive: the invoice placed at 10:00 isn't its own previous one.
    expect(previous(at(10))).toBeNull();
    expect(previous(at(12))).toMatchObject({ value: '101', placedAt: at(10) });
    // The 120 counts at 13:00 although it was released only at 20:00, because just the time of the
    // invoice matters.
    expect(previous('2026-11-08T18:30:00+05:30')).toMatchObject({ value: '120', placedAt: at(12) }); // 13:00 in UTC
    expect(previous(at(23), 'HB')).toBeNull();
  });

  test('is the last one that is neither withdrawn nor blank', () => {
    visit(1, 10, 10, '100');
    visit(2, 11, 12, '400');
    // The server knows the 400 of visit 2 as well. That copy must not bring the value back once
    // the log here withdraws it.
    sendFromServer('400', at(12));
    // A revision with an empty list of results is a withdrawal.
    const withdrawal = { ...revise('r2', ''), results: [] };
    store.tx.lab.addRecord(record('v2', 'o2-test', withdrawal, at(13)));
    expect(previous(at(14))?.value).toBe('100');
    // The newest visit has a blank value and the one before it is withdrawn, so the search has to
    // go back two steps to reach 100.
    visit(3, 15, 15, '');
    expect(previous(at(23))?.value).toBe('100');
  });

  test('stays the same if the server then sends the result of the new invoice itself', () => {
    const older = { value: '90', unit: 'mg/dL', placedAt: '2026-01-02T08:00:00.000Z' };
    const result = { ...older, testId: 'SUGAR', code: 'GLU', releasedAt: '2026-01-02T09:00:00.000Z' };
    saveEarlierResults(store.db, 'patient', [result]);
    visit(1, 10, 12, '100');
    // The server now also has the result of the invoice placed at 10:00. Asking on behalf of that
    // invoice must still give the 90 from January, not its own 100.
    saveEarlierResults(store.db, 'patient', [{ ...result, value: '100', placedAt: at(10), releasedAt: at(12) }]);
    expect(previous(at(10))).toEqual(older);
    // Saving an empty list removes the earlier results of the patient. Visit 1 is at the limit
    // itself, so nothing is left.
    saveEarlierResults(store.db, 'patient', []);
    expect(previous(at(10))).toBeNull();
  });

  test.each<[string, () => void]>([
    ['one of a cancelled invoice', () => store.tx.patientInvoices.addPatientInvoiceEvent(cancellation('x', 'i2'))],
    [
      'one that was replaced by the work of another computer',
      () => {
        // The chosen head `f2` is only a collection, so the test has no result any more. The 400
        // belongs to the superseded head `r2`.
        const choice = { labTestId: 'o2-test', chosenHeadId: 'f2', supersededHeadIds: ['r2'], staffId: null, chosenAt: at(13) };
        store.tx.lab.addRecord(record('f2', 'o2-test', collect));
        store.tx.lab.addChainChoice({ id: 'choice', ...choice });
      },
    ],
  ])('is never %s, even if the server sent it earlier', (_, takeBack) => {
    visit(1, 10, 10, '100');
    visit(2, 11, 12, '400');
    sendFromServer('400', at(12));
    takeBack();
    expect(previous(at(23))?.value).toBe('100');
  });

  test('may be one that only the server has, if its invoice is later, whenever either was released', () => {
    visit(1, 10, 20, '100');
    sendFromServer('130', at(13), '2026-11-08T17:30:00+05:30'); // 12:00 in UTC
    // At 12:00 the server's invoice is at the limit and doesn't count, so visit 1 wins. At 13:00
    // it is the later of the two, although visit 1 was released after it.
    expect([12, 13].map(hour => previous(at(hour)))).toMatchObject([
      { value: '100', placedAt: at(10) },
      { value: '130', placedAt: '2026-11-08T17:30:00+05:30' },
    ]);
    // Now the release is the latest of all, but the invoice at 09:00 is older than visit 1 at
    // 10:00.
    sendFromServer('130', at(21), at('09'));
    expect(previous(at(23))?.value).toBe('100');
  });

  test('from the server is dated by its release, if the server doesn’t send the time of the invoice', () => {
    visit(1, 10, 11, '100');
    store.tx.lab.addRecord(record('v1', 'o1-test', revise('r1', '101'), at(14)));
    sendFromServer('130', '2026-11-08T17:30:00+05:30'); // 12:00 in UTC
    // Without a time of its invoice, the server's result counts from its release at 12:00, which
    // isn't before the limit of 12:00.
    expect(previous(at(12))?.value).toBe('101');
    // The server's result is also found if the test id is given in capital letters.
    expect(store.tx.lab.previousResult('patient', 'SUGAR', 'GLU', at(13))?.value).toBe('130');
    expect(previous(at(13))?.value).toBe('130');
    // Visit 2 is placed at 12:00, exactly when the server's result is dated. On a tie, the result
    // stored here wins.
    visit(2, 12, 15, '150');
    expect(previous(at(13))?.value).toBe('150');
  });
});
