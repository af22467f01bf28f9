import type { CatalogSnapshot, InvoicingSetup } from '@orvane/contracts';
import { DomainError } from '@orvane/domain';
import type { CatalogReader, InvoicingSetupReader, StoredPatientInvoice } from '../store/index.ts';

export async function readSetup(reader: InvoicingSetupReader): Promise<InvoicingSetup> {
  const setup = await reader.current();
  if (!setup) throw new DomainError('NO_INVOICING_SETUP', 'This computer has no invoicing setup yet; sync it first.');
  return setup;
}

export async function readCatalog(reader: CatalogReader): Promise<CatalogSnapshot> {
  const catalog = await reader.current();
  if (!catalog) throw new DomainError('NO_CATALOG', 'This computer has no catalog yet; sync it first.');
  return catalog;
}

export function checkPaymentMode(setup: Pick<InvoicingSetup, 'paymentModes'>, modeCode: string): void {
  if (!setup.paymentModes.some(mode => mode.code === modeCode && !mode.hidden)) {
    throw new DomainError('PAYMENT_MODE_NOT_FOUND', 'That payment mode is not in the list.');
  }
}

/**
 * Adds the doctor's name to an invoice, for printing and for lists. For a doctor from the lab's list, the invoice stores only the
 * id.
 */
export function addDoctorName(
  patientInvoice: StoredPatientInvoice,
  setup: Pick<InvoicingSetup, 'patientInvoiceDoctors'> | null,
): StoredPatientInvoice {
  const { patientInvoiceDoctorId, patientInvoiceDoctorName: typed } = patientInvoice;
  const listed = setup?.patientInvoiceDoctors.find(({ id }) => id === patientInvoiceDoctorId);
  return { ...patientInvoice, patientInvoiceDoctorName: typed ?? listed?.name ?? null };
}
