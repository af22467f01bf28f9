// What documents are made from: the records, the setup they are laid out by, and their pictures.
import { ReadDocument, RecordPatientInvoiceHandover, type SyncTransport } from '@orvane/application';
import { type CoreParts, run } from './core-parts.ts';
import { inTime } from './in-time.ts';
import { getLocalState, LETTERHEAD_SPACE_KEY, setLocalState } from './repositories/local-state.ts';
import { readPatientInvoiceReportAsset, savePatientInvoiceReportAsset } from './repositories/report-assets.ts';

/** The longest that a document waits for a picture that this computer has yet to fetch. */
export const ASSET_WAIT_MS = 5000;

/** Whether this computer prints on plain paper, or on the lab's own with the letterhead on it. */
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
    /** The whole setup, with the payment modes that the counter does not take. */
    invoicingSetup: held.invoicing.current,

    /** A report picture, or null when none came in time: the document is then made without it, and the next one has it. */
    async asset(id: string): Promise<Uint8Array | null> {
      const picture = await queued(() => readPatientInvoiceReportAsset(db, id));
      if (picture) return picture.bytes;
      const fetched = transport.fetchAsset(id);
      // A picture that cannot be kept is fetched again for the next document.
      fetched.then(arrived => queued(() => savePatientInvoiceReportAsset(db, id, arrived))).catch(() => {});
      const bytes = fetched.then(
        arrived => arrived.bytes,
        () => null,
      );
      return inTime(bytes, assetWaitMs);
    },

    letterheadSpace: (): Promise<LetterheadSpace> =>
      queued(() => (getLocalState(db, LETTERHEAD_SPACE_KEY) === 'blank' ? 'blank' : 'print')),
    setLetterheadSpace: (space: LetterheadSpace) => queued(() => setLocalState(db, LETTERHEAD_SPACE_KEY, space)),

    /** Records that a document was given to the patient; call it only once it was printed or sent. */
    handOver: run(new RecordPatientInvoiceHandover({ uow: writers, clock, ids })),
  };
}
