import { describe, expect, it } from 'vitest';
import { ageEdge, noteCondition, readAgeEdge, readNoteCondition } from './reference-rules.ts';
import { catalogSnapshotSchema } from './snapshot.ts';
import { catalogTestSaveRequestSchema, rulesSaveRequestSchema, sourceRefSchema } from './test-edits.ts';

const ID = '00000000-0000-0000-0000-000000000001';

const rule = { id: ID, sex: null, ageFrom: null, ageTo: null, low: 12, high: 16, assumed: false, verified: false };
const unverified = { ...rule, verifiedAt: null, verifiedBy: null };
const parameter = {
  code: 'HB',
  name: 'Haemoglobin',
  order: 0,
  resultType: 'number',
  options: [],
  unit: 'g/dL',
  unitAssumed: false,
  method: '',
  methodAssumed: false,
  decimals: null,
  referenceText: 'Men\t13 - 17\nWomen\t12 - 15',
  referenceTextAssumed: false,
  formula: null,
  fixedNote: '',
  conditionalNotes: [],
  hidden: false,
  rules: [],
};
const content = { name: 'Haemogram', departmentCode: 'HAEM', shortCode: '', sampleType: 'EDTA', sloMinutes: null };

const snapshotOf = (testFields: object, parameterFields: object = {}) => ({
  revision: '12',
  packages: [],
  pendingCatalogTestUpdateReviews: 0,
  tests: [
    {
      id: ID,
      masterCatalogTestId: null,
      masterVersion: null,
      pricePaise: 100_000_001,
      active: true,
      content: { ...content, ...testFields, parameters: [{ ...parameter, ...parameterFields }] },
      overridden: [],
      defaultSourceId: ID,
    },
  ],
});
const saveOf = (testFields: object, parameterFields: object = {}) => ({
  pricePaise: 100_000_000,
  content: { ...content, ...testFields, parameters: [{ ...parameter, ...parameterFields }] },
});

describe('a test saved before today’s limits', () => {
  it.each([
    ['a turnaround above 30 days', { sloMinutes: 43_201 }, {}],
    ['a value rounded to 10 places', {}, { decimals: 10 }],
    ['a key of a newer version', { colour: 'red' }, { colour: 'red' }],
  ])('with %s can be read, but not saved like that again', (_, testFields, parameterFields) => {
    expect(catalogSnapshotSchema.safeParse(snapshotOf(testFields, parameterFields)).error).toBeUndefined();
    expect(catalogTestSaveRequestSchema.safeParse(saveOf(testFields, parameterFields)).success).toBe(false);
  });
});

describe('a request to save a test', () => {
  it('accepts rules, and new rules without an id', () => {
    const request = saveOf({}, { rules: [rule, { ...rule, id: '' }] });
    expect(catalogTestSaveRequestSchema.parse(request)).toEqual(request);
  });

  it.each([
    ['a price above 10 lakh rupees', { ...saveOf({}), pricePaise: 100_000_001 }],
    ['a blank department', saveOf({ departmentCode: ' ' })],
    ['a parameter code in small letters', saveOf({}, { code: 'hb' })],
    ['a parameter code that begins with a digit', saveOf({}, { code: '1A' })],
    ['a parameter code of 17 units', saveOf({}, { code: 'A'.repeat(17) })],
    ['a formula of 1001 units', saveOf({}, { formula: 'x'.repeat(1001) })],
    ['a rule as the snapshot holds it', saveOf({}, { rules: [unverified] })],
  ])('is refused with %s', (_, request) => {
    expect(catalogTestSaveRequestSchema.safeParse(request).success).toBe(false);
  });

  it('accepts rules without the fields `assumed` and `verified` if a user has checked them', () => {
    const { assumed: _, verified: __, ...checked } = rule;
    expect(rulesSaveRequestSchema.safeParse({ rules: [checked] }).success).toBe(true);
    expect(rulesSaveRequestSchema.safeParse({ rules: [{ ...checked, assumed: false }] }).success).toBe(false);
  });
});

it('a verified rule needs both a time and a user, and an unverified one has neither', () => {
  const at = '2026-01-05T10:00:00Z';
  const problems = [
    unverified,
    { ...unverified, verified: true, verifiedAt: at, verifiedBy: ID },
    { ...unverified, verified: true, verifiedAt: at },
    { ...unverified, verifiedBy: ID },
  ].map(labRule => catalogSnapshotSchema.safeParse(snapshotOf({}, { rules: [labRule] })).error?.issues[0]?.message);
  const refusal = 'A verified rule says when and by whom; an unverified one says neither';
  expect(problems).toEqual([undefined, undefined, refusal, refusal]);
});

it.each([
  ['years', 150],
  ['months', 1800],
  ['days', 54_787],
])('the age limit of a rule in %s may be up to %i', (unit, value) => {
  expect(ageEdge.parse({ value, unit })).toEqual({ value, unit });
  expect(ageEdge.safeParse({ value: value + 1, unit }).error?.issues).toMatchObject([{ message: 'The age is above 150 years' }]);
  expect(ageEdge.safeParse({ value: 0.5, unit }).success).toBe(false);
  expect(readAgeEdge.parse({ value: value + 0.5, unit })).toEqual({ value: value + 0.5, unit });
});

it.each([noteCondition, readNoteCondition])(
  'a range may consist of one value, but its low end cannot be above its high end',
  condition => {
    expect(condition.safeParse({ op: 'between', low: 5, high: 5 }).success).toBe(true);
    expect(condition.safeParse({ op: 'between', low: 6, high: 5 }).error?.issues).toMatchObject([
      { message: 'low is above high' },
    ]);
  },
);

it('a source is named in exactly one way', () => {
  expect(sourceRefSchema.safeParse({ vendorId: ID }).success).toBe(true);
  expect(sourceRefSchema.safeParse({ vendorId: ID, sourceId: ID }).success).toBe(false);
  expect(sourceRefSchema.safeParse({}).success).toBe(false);
});
