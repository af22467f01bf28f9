import { describe, expect, it } from 'vitest';
import { saveEquipmentRequestSchema } from './equipment.ts';
import { patientInvoiceReportDepartmentSignatoriesRequestSchema, reportSetupSchema } from './report-setup.ts';
import { labSourceSchema, testSourcesSchema } from './sources.ts';

const ID = '00000000-0000-0000-0000-000000000001';
const OTHER = '00000000-0000-0000-0000-000000000002';

describe('equipment', () => {
  const bought = { name: 'Analyser', kind: 'machine', purchasedOn: '2026-03-01' };

  it.each([
    { ...bought, warrantyUntil: '2026-03-01' },
    { ...bought, purchasedOn: null, warrantyUntil: '2026-02-28' },
    { name: 'Bench', kind: 'tool', warrantyUntil: '2026-02-28' },
  ])('is saved as %o', request => {
    expect(saveEquipmentRequestSchema.parse(request)).toStrictEqual(request);
  });

  it('cannot have a warranty that ends before the purchase', () => {
    expect(saveEquipmentRequestSchema.safeParse({ ...bought, warrantyUntil: '2026-02-28' }).error?.issues).toMatchObject([
      { path: ['warrantyUntil'], message: 'The warranty may not end before the purchase' },
    ]);
  });
});

it.each([
  ['in-house', ID, null, true],
  ['in-house', null, null, false],
  ['in-house', ID, ID, false],
  ['outlab', null, ID, true],
  ['outlab', ID, ID, false],
  ['outlab', ID, null, false],
])('an %s source with equipment %s and vendor %s is accepted: %s', (kind, equipmentId, vendorId, taken) => {
  const source = { id: ID, kind, name: 'Place', equipmentId, vendorId, retired: false };
  expect(labSourceSchema.safeParse(source).success).toBe(taken);
});

it('the sources of a test must include its default source', () => {
  expect(testSourcesSchema.safeParse({ testId: ID, defaultSourceId: ID, sourceIds: [OTHER, ID] }).success).toBe(true);
  expect(testSourcesSchema.safeParse({ testId: ID, defaultSourceId: ID, sourceIds: [OTHER] }).error?.issues).toMatchObject([
    { path: ['sourceIds'], message: 'The sources include the default' },
  ]);
});

describe('the report setup', () => {
  const labDetails = { labName: 'City Lab', addressLines: [], phone: '', email: '', registrationNumber: '' };
  const setup = {
    revision: '3',
    approvalMode: 'manual',
    letterhead: { ...labDetails, footerText: '' },
    labDetails,
    headerAssetId: null,
    footerAssetId: null,
    departments: [],
  };

  it('drops unknown keys', () => {
    expect(reportSetupSchema.parse({ ...setup, stamp: 1 })).toStrictEqual(setup);
  });

  it.each(['letterhead', 'labDetails'] as const)('is refused if there is an unknown key in its %s', field => {
    expect(reportSetupSchema.safeParse({ ...setup, [field]: { ...setup[field], fax: '' } }).success).toBe(false);
  });

  it.each([
    ['HAEM', 6, true],
    ['HAEM', 7, false],
    ['  ', 1, false],
  ])('the department %j may have %i signatories: %s', (departmentCode, signatories, taken) => {
    const request = { departmentCode, patientInvoiceReportSignatoryIds: Array(signatories).fill(ID) };
    expect(patientInvoiceReportDepartmentSignatoriesRequestSchema.safeParse(request).success).toBe(taken);
  });
});
