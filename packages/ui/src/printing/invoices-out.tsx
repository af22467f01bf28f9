import type { Bridge, PrintedDocument, SentDocument } from '@orvane/requests';
import { ignoreKeysWhilePrinting } from '@orvane/ui-kit';
import { createContext, type ReactNode, useCallback, useContext, useMemo, useState } from 'react';

/** An invoice that is being printed. Kept until it is known whether it was printed. The user may have to answer this. */
type BegunPrint = { outcome: Promise<PrintedDocument>; onSettled: () => void };

type InvoicesOut = {
  print: (api: Pick<Bridge, 'printPatientInvoice'>, patientInvoiceId: string) => void;
  printOf: (patientInvoiceId: string) => BegunPrint | undefined;
  /**
   * Stores the WhatsApp chat that was opened to send an invoice. Pass null once the user has said whether the invoice was sent.
   */
  keepChat: (patientInvoiceId: string, opened: SentDocument | null) => void;
  chatOf: (patientInvoiceId: string) => SentDocument | null;
};

const InvoicesOutContext = createContext<InvoicesOut | null>(null);

/**
 * Remembers invoices that are being printed or sent. The user can open other pages, and say later whether the invoice was printed
 * or sent.
 */
export function OngoingInvoiceDeliveriesProvider({ children }: { children: ReactNode }) {
  const [prints, setPrints] = useState<ReadonlyMap<string, BegunPrint>>(new Map());
  const print = useCallback<InvoicesOut['print']>((api, patientInvoiceId) => {
    const outcome = ignoreKeysWhilePrinting(api.printPatientInvoice(patientInvoiceId));
    // Errors are shown on the screen with the invoice. The empty handler only prevents an "unhandled rejection".
    outcome.catch(() => {});
    const begun: BegunPrint = {
      outcome,
      onSettled: () => setPrints(prints => new Map([...prints].filter(([, one]) => one !== begun))),
    };
    setPrints(prints => new Map([...prints, [patientInvoiceId, begun]]));
  }, []);
  const [chats, setChats] = useState<ReadonlyMap<string, SentDocument | null>>(new Map());
  const keepChat = useCallback<InvoicesOut['keepChat']>((id, opened) => setChats(chats => new Map([...chats, [id, opened]])), []);
  const kept = useMemo(
    () => ({ print, printOf: (id: string) => prints.get(id), keepChat, chatOf: (id: string) => chats.get(id) ?? null }),
    [print, prints, keepChat, chats],
  );
  return <InvoicesOutContext value={kept}>{children}</InvoicesOutContext>;
}

export function useOngoingInvoiceDeliveries(): InvoicesOut {
  const out = useContext(InvoicesOutContext);
  if (!out) throw new Error('Nothing here keeps what became of invoices that went out');
  return out;
}
