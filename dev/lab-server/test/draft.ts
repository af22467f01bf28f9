/*
 * Builds invoice drafts for tests from the short codes of the demo catalog. Each code becomes a
 * routine item, whose id is made from its kind and its code. The caller's fields are spread last,
 * so they win over the defaults.
 */
import type { PatientInvoiceDraft } from '@orvane/application';
import { demoPackages } from '../src/demo/catalog/index.ts';
import { demoId } from '../src/demo/index.ts';

const PACKAGES = new Set(demoPackages.map(({ shortCode }) => shortCode));

/**
 * A code that is not among the demo packages counts as a test, even if it is misspelt.
 */
function itemOf(shortCode: string): PatientInvoiceDraft['items'][number] {
  const kind = PACKAGES.has(shortCode) ? 'package' : 'test';
  return { kind, itemId: demoId(kind, shortCode), priority: 'routine', tags: [] };
}

/** An invoice draft for a walk-in patient, without payments. `fields` can replace any field of the draft. */
export const draftOf = (
  patientId: string,
  shortCodes: readonly string[],
  fields: Partial<PatientInvoiceDraft> = {},
): PatientInvoiceDraft => ({
  patientId,
  patientInvoiceChannelId: demoId('channel', 'walk-in'),
  clientId: null,
  patientInvoiceDoctorId: null,
  patientInvoiceDoctorName: null,
  tags: [],
  items: shortCodes.map(itemOf),
  discount: null,
  serviceChargePaise: null,
  patientPayments: [],
  ...fields,
});
