// Measures how long the lab's server needs to check the records that a computer sends.
import {
  type ChangeUnit,
  changeUnitSchema,
  EVENT_PAYLOADS,
  type EventPayload,
  eventTypeInfo,
  eventTypeSchemaVersion,
  type PayloadType,
  PUSHED_AGGREGATE_TYPES,
} from '@orvane/contracts';
import { measureTime, type Row } from './row.ts';

const ENTRIES = 50;
const CODES = ['HB', 'RBC', 'WBC', 'PLT', 'PCV', 'MCV', 'MCH', 'MCHC', 'RDW', 'ESR'];

/**
 * Writes `n` in hexadecimal as the last 12 digits of a fixed UUID, so `id(100)` ends in
 * 000000000064. Tests count from 100 and invoice items from 200. These ranges stay apart while
 * `ENTRIES` is at most 100, because a release with number 100 would get `id(200)`, the first
 * invoice item.
 */
const id = (n: number) => `5f1c2d3e-0000-4000-8000-${n.toString(16).padStart(12, '0')}`;
const AT = '2026-11-08T09:32:00.000Z';
const labBusinessDay = '2026-11-08';

/**
 * Ten tests with ten parameters each put 100 parameters, 200 rules and 100 notes into this single
 * entry.
 */
const order: EventPayload<'PatientOrderOpened'> = {
  patientInvoiceId: id(1),
  labBusinessDay,
  patient: { sex: 'female', age: { value: 42, unit: 'years' } },
  tests: Array.from({ length: 10 }, (_, test) => ({
    id: id(100 + test),
    patientInvoiceItemId: id(200 + test),
    priority: 'routine',
    sourceId: id(2),
    listPricePaise: 35_000,
    content: {
      testId: id(300 + test),
      shortCode: 'CBC',
      name: 'Complete blood count',
      departmentCode: 'HAEM',
      departmentName: 'Haematology',
      departmentOrder: 1,
      sampleType: 'Whole blood',
      sloMinutes: 240,
      entryOrder: null,
      parameters: CODES.map((code, order) => ({
        code,
        name: `Parameter ${code}`,
        order,
        resultType: 'number',
        options: [],
        unit: 'g/dL',
        method: 'Automated',
        decimals: 1,
        referenceText: '12.0 to 15.5',
        formula: null,
        fixedNote: '',
        conditionalNotes: [{ condition: { op: '<', value: 7 }, text: 'Please correlate clinically.' }],
        rules: [
          { id: id(400), sex: 'female', ageFrom: { value: 18, unit: 'years' }, ageTo: null, low: 12, high: 15.5, verified: true },
          { id: id(401), sex: 'male', ageFrom: { value: 18, unit: 'years' }, ageTo: null, low: 13, high: 17, verified: true },
        ],
      })),
    },
  })),
};

/**
 * The releases share this array, but `JSON.stringify` writes it out for each of them, so the
 * parsed unit holds 49 × 10 = 490 separate results.
 */
const results = CODES.map(code => ({ code, value: '13.4', calculatedOverride: false, markOverride: null }));

const released = (test: number): EventPayload<'LabTestReleased'> => ({
  type: 'LabTestReleased',
  labTestId: id(100 + test),
  labBusinessDay,
  after: id(500 + test),
  mode: 'approved',
  results,
  remark: '',
  patientInvoiceReportSignatories: [{ name: 'Dr Meera Nair', qualifications: 'MD Pathology', signatureAssetId: null }],
});

function entry<Type extends PayloadType>(type: Type, n: number, payload: EventPayload<Type>): ChangeUnit['entries'][number] {
  // Searching the list, instead of using the type's own aggregate type directly, narrows the value
  // to one that a computer may push. An event type without any info gives undefined, which matches
  // nothing and also ends in the error below.
  const aggregateType = PUSHED_AGGREGATE_TYPES.find(one => one === eventTypeInfo(type)?.aggregateType);
  if (!aggregateType) throw new Error(`No computer pushes ${type}`);
  return {
    id: id(1000 + n),
    labId: id(3),
    labComputerId: id(4),
    actorId: id(5),
    aggregateType,
    aggregateId: id(2000 + n),
    type,
    schemaVersion: eventTypeSchemaVersion(type),
    baseVersion: 0,
    payload,
    occurredAt: AT,
  };
}

const unit: ChangeUnit = {
  id: id(6),
  revisions: { catalog: '12', invoicing: '7', reportSetup: '3', directory: '9' },
  entries: Array.from({ length: ENTRIES }, (_, n) =>
    n === 0 ? entry('PatientOrderOpened', n, order) : entry('LabTestReleased', n, released(n)),
  ),
};

/**
 * Checks in two steps: first the unit as a whole, then each payload with the schema of its entry's
 * type. The cast checks nothing at run time.
 */
function check(pushed: unknown): void {
  for (const { type, payload } of changeUnitSchema.parse(pushed).entries) EVENT_PAYLOADS[type as PayloadType].parse(payload);
}

export const rows: Row[] = [
  {
    name: `Checking a pushed unit of ${ENTRIES} entries against JSON.parse of its text`,
    aim: 10,
    // The text is parsed once beforehand, so `ours` contains only the checks. The cost of parsing
    // appears only in `floor`.
    prepare: () => {
      const text = JSON.stringify(unit);
      const parsed: unknown = JSON.parse(text);
      return { ours: () => measureTime(() => check(parsed), 200), floor: () => measureTime(() => JSON.parse(text), 200) };
    },
  },
];
