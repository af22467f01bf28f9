// The back end's functions for documents, which are invoices and reports to print or send.
import { ReadDocument, RecordPatientInvoiceHandover, type SyncTransport } from '@orvane/application';
import { type CoreParts, run } from './core-parts.ts';
import { getLocalState, LETTERHEAD_SPACE_KEY, setLocalState } from './repositories/local-state.ts';
import { readPatientInvoiceReportAsset, savePatientInvoiceReportAsset } from './repositories/report-assets.ts';
import { waitAtMost } from './wait-at-most.ts';

/** The longest time, in milliseconds, that a document waits for a picture to be downloaded. */
export const ASSET_WAIT_MS = 5000;

/** Whether this computer prints the letterhead (`print`), or leaves its space blank because the paper already has one. */
export type LetterheadSpace = 'print' | 'blank';

export type DocumentsCore = ReturnType<typeof documentsCore>;

export function documentsCore(
  { stores, writers, clock, ids, held }: CoreParts,
  transport: Pick<SyncTransport, 'fetchAsset'>,
  assetWaitMs = ASSET_WAIT_MS,
) {
  const { db, queued, unitOfWork } = stores;
  const documents = new ReadDocument({ uow: unitOfWork, invoicingSetup: held.invoicing });

  return {
    report: documents.report.bind(documents),
    patientInvoice: documents.patientInvoice.bind(documents),
    reportSetup: held.reportSetup.current,
    /** The whole invoicing setup, including payment modes that the front desk doesn't accept. */
    invoicingSetup: held.invoicing.current,

    /** Returns a report picture, or null if it couldn't be fetched in time. The document is then made without the picture. */
    async asset(id: string): Promise<Uint8Array | null> {
      const picture = await queued(() => readPatientInvoiceReportAsset(db, id));
      if (picture) return picture.bytes;
      const fetched = transport.fetchAsset(id);
      // If the picture can't be fetched or saved, it is fetched again for the next document.
      fetched.then(arrived => queued(() => savePatientInvoiceReportAsset(db, id, arrived))).catch(() => {});
      const bytes = fetched.then(
        arrived => arrived.bytes,
        () => null,
      );
      return waitAtMost(bytes, assetWaitMs);
    },

    letterheadSpace: (): Promise<LetterheadSpace> =>
      queued(() => (getLocalState(db, LETTERHEAD_SPACE_KEY) === 'blank' ? 'blank' : 'print')),
    setLetterheadSpace: (space: LetterheadSpace) => queued(() => setLocalState(db, LETTERHEAD_SPACE_KEY, space)),

    /** Records that a document was given to the patient. Call this only after it was printed or sent. */
    handOver: run(new RecordPatientInvoiceHandover({ uow: writers, clock, ids })),
  };
}
