import type { Bridge, PrintedDocument, SentDocument } from '@orvane/requests';
import { createContext, type ReactNode, useCallback, useContext, useMemo, useState } from 'react';

/** A print of an invoice, until the person knows what became of it or has said so. */
type BegunPrint = { outcome: Promise<PrintedDocument>; onSettled: () => void };

type InvoicesOut = {
  print: (api: Pick<Bridge, 'printPatientInvoice'>, patientInvoiceId: string) => void;
  printOf: (patientInvoiceId: string) => BegunPrint | undefined;
  /** The chat that was opened with an invoice, until the person has said whether it went; null then. */
  keepChat: (patientInvoiceId: string, opened: SentDocument | null) => void;
  chatOf: (patientInvoiceId: string) => SentDocument | null;
};

const InvoicesOutContext = createContext<InvoicesOut | null>(null);

/** Keeps what became of invoices that went out wherever the person goes meanwhile: what there is to ask waits where each opens. */
export function InvoicesOutKept({ children }: { children: ReactNode }) {
  const [prints, setPrints] = useState<ReadonlyMap<string, BegunPrint>>(new Map());
  const print = useCallback<InvoicesOut['print']>((api, patientInvoiceId) => {
    const outcome = api.printPatientInvoice(patientInvoiceId);
    // Told where the invoice is open.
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

export function useInvoicesOut(): InvoicesOut {
  const out = useContext(InvoicesOutContext);
  if (!out) throw new Error('Nothing here keeps what became of invoices that went out');
  return out;
}
