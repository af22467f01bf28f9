// Follows a patient through the lab, from the counter to her report, and checks every change in the outbox.
import type { ChangeEntry, ResultEntry } from '@orvane/contracts';
import { afterEach, expect, test } from 'vitest';
import { openBench, SECRET, type TestBench, value } from './bench.ts';
import { draftOf } from './lab.ts';
import { ASHA, BINU, CHANNELS, CHITRA, COUNTER, LAB, SIGNATORY, SOURCES, TESTS } from './small-lab.ts';

/**
 * Shared with `afterEach`, which closes the bench even if the test fails. Each run must therefore
 * assign its own bench.
 */
let bench: TestBench;
afterEach(() => bench.close());

/** The test runs shortly after midnight in the lab, when it is still the day before in UTC. */
const DAY = '2025-03-10';
/**
 * Converts a time of day in the lab to UTC. For example, '01:00' becomes 2025-03-09T19:30:00.000Z,
 * so a command that took its day from the UTC text would get 9 March instead of `DAY`.
 */
const at = (time: string) => new Date(`${DAY}T${time}+05:30`).toISOString();

type Change = Pick<ChangeEntry, 'type' | 'aggregateType' | 'aggregateId' | 'payload'>;
/** The outbox entries that one command has written. */
type Unit = { actorId: string; occurredAt: string; changes: Change[] };

/** Reads the outbox, grouped by unit, and checks what all entries have in common. */
function outbox(): Unit[] {
  // Sorting by `seq` makes the order of the changes part of what is compared, both between units
  // and within one.
  const rows = bench.store.db
    .prepare<[], { entry: string; unit: string }>(
      "SELECT entry, unit_id AS unit FROM outbox WHERE status = 'pending' ORDER BY seq",
    )
    .all()
    .map(({ entry, unit }): { entry: ChangeEntry; unit: string } => ({ entry: JSON.parse(entry), unit }));
  // A set drops duplicates, so the sizes differ as soon as two entries share an id.
  expect(new Set(rows.map(({ entry }) => entry.id)).size).toBe(rows.length);
  const units: Unit[] = [];
  let last: string | undefined;
  for (const { entry, unit } of rows) {
    // Takes out the fields that differ between entries. Whatever is left in `common` must equal
    // the four values below, so an additional field in an entry fails the test too.
    const { id: _id, actorId, occurredAt, type, aggregateType, aggregateId, payload, ...common } = entry;
    expect(common).toEqual({ labId: LAB, labComputerId: COUNTER, schemaVersion: 1, baseVersion: 0 });
    // Compares only with the row before. If the entries of two units were interleaved, a unit
    // would appear twice in the result, and the comparison in `sent` would fail.
    if (unit !== last) units.push({ actorId, occurredAt, changes: [] });
    last = unit;
    // Entries of one unit must share the user and the time. For the first entry of a unit this
    // holds trivially, because the unit was just created from it.
    expect(units.at(-1)).toMatchObject({ actorId, occurredAt });
    units.at(-1)?.changes.push({ type, aggregateType, aggregateId, payload });
  }
  return units;
}

test.each(['automatic', 'manual'] as const)('a patient goes through a lab with %s release', async approvalMode => {
  bench = openBench({ report: { approvalMode } });
  const { clock, as, seen } = bench;
  const expected: Unit[] = [];
  // Adds one expected unit and then compares the whole outbox, not just its end. This also shows
  // that the command wrote nothing else and left earlier entries unchanged. Call it once after
  // each command, in the order of the commands.
  const sent = (time: string, actorId: string, ...changes: Change[]) => {
    expected.push({ actorId, occurredAt: at(time), changes });
    expect(outbox()).toEqual(expected);
  };

  // The counter registers her and places an invoice for two tests. She pays a part of it.
  clock.set(at('01:00'));
  // Kept without the age, because the outbox holds a birth instead: 30 years in 2025 becomes the
  // year 1995, with month and day unknown.
  const meera = { name: 'Meera', sex: 'female', phone: '98765 43210', address: 'Hill Road' } as const;
  const patientId = await bench.register({ ...meera, age: { value: 30, unit: 'years' } });
  sent('01:00', ASHA, {
    type: 'PatientRegistered',
    aggregateType: 'patient',
    aggregateId: patientId,
    payload: { ...meera, birth: { year: 1995, month: null, day: null } },
  });

  clock.set(at('01:02'));
  const patientPayments = [{ modeCode: 'cash', amountPaise: 50_000 }];
  const placed = await bench.place(draftOf(patientId, [TESTS.lipids, TESTS.urine], { patientPayments }));
  const { patientInvoiceId, number } = placed;
  // The number contains the lab's day and time, 10 March 2025 and 01:02, although it is 19:32 on 9
  // March in UTC. The balance is 60,000 + 12,000 − 50,000 = 22,000 paise.
  expect(placed).toMatchObject({ number: 'C1-100325-0102-001', balanceDuePaise: 22_000 });
  const { tx } = bench.store;
  // The ids were created while placing the invoice, so they are read back for use in the expected
  // payloads. The items and tests are expected in the order of the draft: lipids first, then
  // urine.
  const [lipidsItem, urineItem] = tx.patientInvoices.findPatientInvoice(patientInvoiceId)?.items ?? [];
  const [order] = tx.lab.ordersOfPatientInvoice(patientInvoiceId);
  const [lipids, urine] = order?.tests ?? [];
  const [firstPayment] = tx.patientInvoices.events(patientInvoiceId);
  // Stops with a clear message if something is missing, and lets TypeScript treat the values as
  // defined from here on.
  if (!lipidsItem || !urineItem || !order || !lipids || !urine || !firstPayment) throw new Error('The invoice is not whole');

  const ofInvoice = { patientInvoiceId, labBusinessDay: DAY };
  const payment = (aggregateId: string, modeCode: string, amountPaise: number): Change => ({
    type: 'PatientPaymentTaken',
    aggregateType: 'patient-payment',
    aggregateId,
    payload: { ...ofInvoice, modeCode, amountPaise },
  });
  const routine = { priority: 'routine', tags: [] };
  // Placing the invoice writes the invoice, the order and the payment as one unit, in this order.
  // `readyAt` is 01:02 plus the 240 minutes of the lipid profile, which gives 05:02; the urine
  // test has no such time.
  sent(
    '01:02',
    ASHA,
    {
      type: 'PatientInvoiceIssued',
      aggregateType: 'patient-invoice',
      aggregateId: patientInvoiceId,
      payload: {
        number,
        patientId,
        patientInvoiceChannelId: CHANNELS.walkIn,
        clientId: null,
        clientPays: false,
        patientInvoiceDoctorId: null,
        patientInvoiceDoctorName: null,
        tags: [],
        items: [
          {
            id: lipidsItem.id,
            kind: 'test',
            itemId: TESTS.lipids,
            shortCode: 'LIP',
            name: 'Lipid profile',
            pricePaise: 60_000,
            sloMinutes: 240,
            ...routine,
          },
          {
            id: urineItem.id,
            kind: 'test',
            itemId: TESTS.urine,
            shortCode: 'UPR',
            name: 'Urine protein',
            pricePaise: 12_000,
            sloMinutes: null,
            ...routine,
          },
        ],
        discount: null,
        discountStatus: 'none',
        serviceChargePaise: 0,
        taxRateBp: 0,
        grossPaise: 72_000,
        discountPaise: 0,
        taxPaise: 0,
        totalPaise: 72_000,
        readyAt: at('05:02'),
        labBusinessDay: DAY,
      },
    },
    {
      type: 'PatientOrderOpened',
      aggregateType: 'patient-order',
      aggregateId: order.id,
      payload: {
        ...ofInvoice,
        patient: { sex: 'female', age: { value: 30, unit: 'years' } },
        tests: [
          {
            id: lipids.id,
            patientInvoiceItemId: lipidsItem.id,
            priority: 'routine',
            content: lipids.content,
            sourceId: SOURCES.analyser,
            listPricePaise: 60_000,
          },
          {
            id: urine.id,
            patientInvoiceItemId: urineItem.id,
            priority: 'routine',
            content: urine.content,
            sourceId: SOURCES.analyser,
            listPricePaise: 12_000,
          },
        ],
      },
    },
    payment(firstPayment.id, 'cash', 50_000),
  );

  // The bench takes her samples and enters the results.
  const record = (aggregateId: string, type: string, labTestId: string, after: string | null, own: object = {}): Change => ({
    type,
    aggregateType: 'lab-test-log',
    aggregateId,
    payload: { type, labTestId, labBusinessDay: DAY, after, ...own },
  });
  // Returns the ids as a pair, so that callers can use both without checking for undefined. Any
  // other number of records is an error.
  const ids = (records: { id: string }[]): [string, string] => {
    const [first, second, ...others] = records.map(({ id }) => id);
    if (!first || !second || others.length > 0) throw new Error('Two records were expected');
    return [first, second];
  };
  // The order matters: index 0 of each pair of record ids belongs to lipids, and index 1 to urine.
  const both = [lipids.id, urine.id];

  clock.set(at('01:15'));
  // The samples were taken at 01:10 but recorded at 01:15. The payload must keep the first time,
  // while `occurredAt` has the second.
  const collection = { collectedBy: BINU, collectedAt: at('01:10') };
  const collected = ids(await bench.collect.execute(as(BINU), { labTestIds: both, ...collection }));
  sent(
    '01:15',
    BINU,
    record(collected[0], 'LabTestSampleCollected', lipids.id, null, collection),
    record(collected[1], 'LabTestSampleCollected', urine.id, null, collection),
  );

  // `after` is the id of the test's previous record, and the returned id is the `after` of the
  // next one. This way the test follows the chain of records from collection to release.
  const save = async (time: string, labTestId: string, after: string, results: ResultEntry[], remark: string) => {
    clock.set(at(time));
    const { id } = await bench.save.execute(as(BINU), { ...seen(labTestId), results, remark });
    sent(time, BINU, record(id, 'LabTestResultsSaved', labTestId, after, { results, remark }));
    return id;
  };
  // LDL isn't entered here, and the saved record must contain only these three values.
  const typed = [value('TC', '190'), value('HDL', '50'), value('TG', '100')];
  const protein = [value('PRO', 'Trace')];
  const savedLipids = await save('02:00', lipids.id, collected[0], typed, 'Fasting');
  const savedUrine = await save('02:05', urine.id, collected[1], protein, '');

  // The results are released on submitting, or after approval, depending on the lab's setting.
  const { id: _, ...signatory } = SIGNATORY;
  // `after` differs by mode: a release follows the saved results if it is automatic, and the
  // submission if it was approved.
  const releases = (mode: 'auto' | 'approved', released: [string, string], after: [string, string]) => {
    const signed = { mode, patientInvoiceReportSignatories: [signatory] };
    // The release must also contain LDL, which nobody typed. The expected 120 equals 190 − 50 −
    // 100 / 5.
    const results = [...typed, value('LDL', '120')];
    return [
      record(released[0], 'LabTestReleased', lipids.id, after[0], { ...signed, results, remark: 'Fasting' }),
      record(released[1], 'LabTestReleased', urine.id, after[1], { ...signed, results: protein, remark: '' }),
    ];
  };
  clock.set(at('02:10'));
  const submitted = ids(await bench.submit.execute(as(BINU), { tests: both.map(seen) }));
  // With automatic release, submitting writes the releases directly, in the name of the submitting
  // user, and no `LabTestSubmitted` records.
  if (approvalMode === 'automatic') sent('02:10', BINU, ...releases('auto', submitted, [savedLipids, savedUrine]));
  else {
    // With manual release, the submission is a record of its own that carries no results. The
    // results appear again only in the release.
    sent(
      '02:10',
      BINU,
      record(submitted[0], 'LabTestSubmitted', lipids.id, savedLipids),
      record(submitted[1], 'LabTestSubmitted', urine.id, savedUrine),
    );
    clock.set(at('02:30'));
    // `seen` reads the latest record ids again here, which are now those of the submission. The
    // releases are written in the name of the approving user.
    const approved = ids(await bench.approve.execute(as(CHITRA), { tests: both.map(seen), secret: SECRET }));
    sent('02:30', CHITRA, ...releases('approved', approved, submitted));
  }

  // She pays the rest and takes her report home.
  clock.set(at('03:00'));
  // Exactly what is still due, so the handover below must note a balance of 0.
  const rest = { patientInvoiceId, modeCode: 'upi', amountPaise: 22_000 };
  const { patientPaymentId } = await bench.takePayment.execute(as(), rest);
  sent('03:00', ASHA, payment(patientPaymentId, 'upi', 22_000));

  clock.set(at('03:01'));
  // Serves both as input of the command and as part of the expected payload. Version 1 is the
  // first release of each test.
  const report = {
    document: 'patient-invoice-report',
    how: 'printed',
    tests: both.map(labTestId => ({ labTestId, version: 1 })),
    phone: null,
    goAheadReason: null,
  } as const;
  const handover = await bench.handOver.execute(as(), { patientInvoiceId, ...report });
  sent('03:01', ASHA, {
    type: 'PatientInvoiceHandedOver',
    aggregateType: 'patient-invoice-handover',
    aggregateId: handover.id,
    payload: { ...ofInvoice, ...report, balanceDuePaise: 0 },
  });

  // The list must contain exactly this one invoice, since `toMatchObject` also compares the length
  // of an array. It is found under the lab's day, not the day in UTC.
  expect(await bench.lists.page(as(), DAY)).toMatchObject([
    { stage: 'handed-over', balanceDuePaise: 0, patient: { name: 'Meera' } },
  ]);
});
