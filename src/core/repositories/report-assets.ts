import { type IMAGE_TYPES, LETTERHEAD_LOGO } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { readLocalReportSetup } from './snapshots.ts';
import { prepareOnce } from './sql.ts';

/** A picture printed on reports: a signature, or a part of the letterhead. */
export interface PatientInvoiceReportAsset {
  contentType: (typeof IMAGE_TYPES)[number];
  bytes: Uint8Array;
}

/** The ids of pictures that the report setup uses and that this computer hasn't downloaded yet. */
export function missingPatientInvoiceReportAssets(db: Database): string[] {
  const setup = readLocalReportSetup(db);
  if (!setup) return [];
  const signatures = setup.departments.flatMap(department =>
    department.patientInvoiceReportSignatories.map(signatory => signatory.signatureAssetId),
  );
  const designs = setup.letterheadDesigns ? [setup.letterheadDesigns.reports, setup.letterheadDesigns.invoices] : [];
  const pictures = designs
    .flatMap(({ elements }) => elements.flatMap(element => (element.kind === 'picture' ? [element.assetId] : [])))
    .filter(id => id !== LETTERHEAD_LOGO);
  const named = new Set([setup.headerAssetId, setup.footerAssetId, ...signatures, ...pictures]);
  const holds = prepareOnce<[string]>(db, 'SELECT 1 FROM patient_invoice_report_asset WHERE id = ?');
  return [...named].filter(id => id !== null).filter(id => !holds.get(id));
}

/** Saves a picture unless one with this id is stored. A picture never changes under the same id. */
export function savePatientInvoiceReportAsset(db: Database, id: string, { contentType, bytes }: PatientInvoiceReportAsset): void {
  prepareOnce<[string, string, Uint8Array]>(
    db,
    'INSERT INTO patient_invoice_report_asset (id, content_type, bytes) VALUES (?, ?, ?) ON CONFLICT (id) DO NOTHING',
  ).run(id, contentType, bytes);
}

export function readPatientInvoiceReportAsset(db: Database, id: string): PatientInvoiceReportAsset | null {
  const asset = prepareOnce<[string], PatientInvoiceReportAsset>(
    db,
    'SELECT content_type AS contentType, bytes FROM patient_invoice_report_asset WHERE id = ?',
  ).get(id);
  return asset ?? null;
}
