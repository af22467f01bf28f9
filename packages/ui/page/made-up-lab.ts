// Records of the made-up lab that all scenes can use.
import type { ListedPatient, SyncStatus } from '@orvane/application';
import type { AuditEntry, InvoicingSetup, SettingsResponse, StaffSummary } from '@orvane/contracts';

/** Creates an id from a number. The same number always gives the same id. */
export const idOf = (number: number): string => `0192f3a1-0000-7000-8000-${String(number).padStart(12, '0')}`;

const person = (number: number, name: string, title: string): StaffSummary => ({
  id: idOf(number),
  name,
  title,
  username: name.split(' ')[0]?.toLowerCase() ?? null,
  staffRoleIds: [],
  deactivatedAt: null,
  worksAtOtherLabs: false,
});

export const STAFF = [
  person(1, 'Meera Nair', 'Lab manager'),
  person(2, 'Asha Pillai', 'Receptionist'),
  person(3, 'Ravi Menon', 'Technician'),
];

export const listedPatient = (number: number, name: string, change: Partial<ListedPatient> = {}): ListedPatient => ({
  id: idOf(number),
  labId: 'kayal',
  name,
  sex: 'female',
  birth: { year: 1992, month: 3, day: 14 },
  age: { value: 34, unit: 'years' },
  phone: '98470 12345',
  address: null,
  version: 1,
  lastVisitDay: null,
  mayHaveNewerVisits: false,
  ...change,
});

export const INVOICING_SETUP: InvoicingSetup = {
  revision: 1,
  taxRateBp: 0,
  invoiceCode: 'R1',
  patientInvoiceChannels: [],
  clients: [],
  rates: [],
  patientInvoiceDoctors: [],
  tags: [
    { id: idOf(11), name: 'Home collection', hidden: false },
    { id: idOf(12), name: 'Staff family', hidden: false },
    { id: idOf(13), name: 'Camp, January', hidden: true },
  ],
  paymentModes: [{ code: 'cash', name: 'Cash', hidden: false }],
  patientInvoiceDiscountReasons: [],
  vendors: [],
};

/** An entry in the audit log about a changed price. */
export const auditEntry = (number: number, change: Partial<AuditEntry> = {}): AuditEntry => ({
  id: idOf(number),
  action: 'catalog-test.saved',
  actorId: idOf(1),
  actorName: 'Meera Nair',
  labComputerId: null,
  labComputerName: null,
  targetType: 'catalog-test',
  targetId: idOf(50),
  before: { name: 'Haemoglobin', pricePaise: 60_000 },
  after: { name: 'Haemoglobin', pricePaise: 65_000 },
  valuesWithheld: false,
  reason: null,
  occurredAt: '2026-11-08T04:30:00.000Z',
  receivedAt: '2026-11-08T04:30:00.000Z',
  ...change,
});

/** The sync status when everything has been sent and received. */
export const IN_STEP: SyncStatus = {
  pending: 0,
  conflicts: 0,
  refused: 0,
  turnedAway: [],
  online: true,
  upgradeRequired: false,
  blocked: false,
  lastError: null,
  lastSyncedAt: '2026-11-08T04:30:00.000Z',
  syncedRecently: true,
  clockAheadMinutes: null,
  firstSync: null,
};

export const CLOCK_AHEAD: SyncStatus = { ...IN_STEP, clockAheadMinutes: 24 * 60 };

/**
 * The sync status with three problems: the server refused a refund, another change waits for that refund, and a patient was
 * changed on two computers.
 */
export const NOT_ALL_SENT: SyncStatus = {
  ...IN_STEP,
  pending: 3,
  conflicts: 1,
  refused: 2,
  turnedAway: [
    { reason: 'PATIENT_REFUND_OVER_LIMIT', count: 1 },
    { reason: 'HELD_BY_REFUSED', count: 1 },
  ],
};

/** The settings of a lab that has configured almost nothing. */
export const SETTINGS: SettingsResponse = {
  offlineDays: 7,
  lockMinutes: 5,
  labDetails: null,
  letterheadOptions: null,
  logo: null,
  timeZone: 'Asia/Kolkata',
  sloAtRiskPercent: 80,
  keepMonths: 6,
  readiness: { done: [], dismissed: false },
};
