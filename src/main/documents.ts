import { DAY_MS } from '@orvane/domain';
import type { Log } from './log.ts';
import type { DocumentDesktop, DocumentOutput } from './pdf/index.ts';

export interface PreparedDocuments {
  /** Creates and prints PDFs. Null if it couldn't be set up; the application then runs without it. */
  documents: DocumentOutput | null;
  /** Whether the self-check at start-up could create a PDF page. */
  check: 'ready' | 'failed';
}

/** Sets up and checks the creation of PDFs. The large PDF library is loaded only now, so that the application starts faster. */
export async function prepareDocuments(desktop: DocumentDesktop, log: Log): Promise<PreparedDocuments> {
  const documents = await setUp(desktop, log);
  if (!documents) return { documents, check: 'failed' };
  try {
    await documents.selfCheck();
    log.info('PDF drawing is ready.');
    return { documents, check: 'ready' };
  } catch (error) {
    log.error('PDF drawing does not work: the PDF writer or the fonts failed to load.', error);
    return { documents, check: 'failed' };
  }
}

async function setUp(desktop: DocumentDesktop, log: Log): Promise<DocumentOutput | null> {
  try {
    const { clearDocumentFolders, createDocumentOutput } = await import('./pdf/index.ts');
    const clear = () => {
      try {
        clearDocumentFolders(desktop.folders);
      } catch {
        log.warn('Old PDFs could not be cleared from the WhatsApp outbox.');
      }
    };
    clear();
    setInterval(clear, DAY_MS).unref(); // Also runs daily, because a front-desk computer is rarely restarted.
    return createDocumentOutput(desktop, log);
  } catch (error) {
    log.error('PDF output could not be set up; reports and invoices cannot be printed or sent.', error);
    return null;
  }
}
