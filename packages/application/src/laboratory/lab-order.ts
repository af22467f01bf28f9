// Creates the lab order of an invoice. A test that is billed both alone and in a package is ordered only once.
import type { CatalogSnapshot, CatalogTest, PatientAtInvoicing, PatientOrderOpened, ReportSetup } from '@orvane/contracts';
import { expandItems, sourcesOf } from '@orvane/domain';
import type { OpenPatientOrder } from '../invoicing/index.ts';
import {
  type Ids,
  type LabOrder,
  type OrderTest,
  type SnapshotInTransaction,
  type StoredPatientInvoice,
  storeAndQueueChange,
} from '../store/index.ts';
import { copyTest } from './copied-test.ts';

/**
 * Creates the lab order of an invoice, in the database transaction that saves the invoice. If the catalog has none of the
 * invoice's tests, no order is created.
 */
export const openPatientOrderStep =
  (setup: SnapshotInTransaction<ReportSetup>): OpenPatientOrder =>
  ({ lab, changes }, { ctx, ids, patientInvoice, catalog, patient, now }) => {
    const order = openPatientOrder(patientInvoice, catalog, ids, patient, setup.current());
    if (!order) return;
    const change = { type: 'PatientOrderOpened', id: order.id, payload: orderPayload(order) } as const;
    storeAndQueueChange(changes, { ctx, ids, now }, change, read => lab.saveOrder({ ...order, ...read }));
  };

/**
 * Creates the lab order for a new invoice. It lists the tests that the lab has to do. Returns null if the catalog contains none
 * of the invoice's tests.
 */
export function openPatientOrder(
  patientInvoice: StoredPatientInvoice,
  catalog: Pick<CatalogSnapshot, 'tests' | 'packages' | 'departments'>,
  ids: Ids,
  { sex, age }: PatientAtInvoicing,
  setup: ReportSetup | null = null,
): LabOrder | null {
  const billed = patientInvoice.items.map(({ id, kind, itemId, priority }) => ({
    kind,
    itemId,
    priority,
    patientInvoiceItemId: id,
  }));
  const packageTests = (packageId: string) => catalog.packages.find(({ id }) => id === packageId)?.testIds ?? [];

  const tests = expandItems(billed, packageTests).flatMap(({ testId, priority, patientInvoiceItemId }): OrderTest[] => {
    const test = catalog.tests.find(({ id }) => id === testId);
    if (!test) return [];
    return [
      {
        id: ids.next(),
        patientInvoiceItemId,
        priority,
        content: copyTest(test, catalog.departments),
        sourceId: defaultSource(test, setup),
        listPricePaise: test.pricePaise,
      },
    ];
  });
  if (tests.length === 0) return null;

  const { labId, labComputerId, staffId, placedAt, labBusinessDay } = patientInvoice;
  return {
    id: ids.next(),
    labId,
    labComputerId,
    staffId,
    openedAt: placedAt,
    patientInvoiceId: patientInvoice.id,
    labBusinessDay,
    patient: { sex, age: { value: age.value, unit: age.unit } },
    tests,
  };
}

/** The id of the machine or outside lab that usually runs a test. The lab's report setup overrides the catalog. */
export function defaultSource(test: Pick<CatalogTest, 'id' | 'defaultSourceId'>, setup: ReportSetup | null): string {
  return (setup && sourcesOf(test.id, setup)?.defaultSourceId) ?? test.defaultSourceId;
}

/**
 * The content of the outbox entry that sends a new order to the server. User, computer and time are fields of the entry itself.
 */
export const orderPayload = ({ patientInvoiceId, labBusinessDay, patient, tests }: LabOrder): PatientOrderOpened => ({
  patientInvoiceId,
  labBusinessDay,
  ...(patient && { patient }),
  tests,
});
