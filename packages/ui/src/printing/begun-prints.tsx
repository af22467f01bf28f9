import { createContext, type ReactNode, useCallback, useContext, useMemo, useState } from 'react';
import type { Bridge, PrintedDocument, SentDocument } from '../../../../src/shared/index.ts';

/** A print of an invoice, until the person knows what became of it or has said so. */
type BegunPrint = { outcome: Promise<PrintedDocument>; onSettled: () => void };

type BegunPrints = {
  begin: (api: Pick<Bridge, 'printPatientInvoice'>, patientInvoiceId: string) => void;
  /** By its invoice. */
  of: (patientInvoiceId: string) => BegunPrint | undefined;
  /** The chat that was opened with an invoice, until the person has said whether it went; null then. */
  keepChat: (patientInvoiceId: string, opened: SentDocument | null) => void;
  chatOf: (patientInvoiceId: string) => SentDocument | null;
};

const BegunPrintsContext = createContext<BegunPrints | null>(null);

/** Keeps what became of invoices that went out wherever the person goes meanwhile: what there is to ask waits where each opens. */
export function BegunPrintsKept({ children }: { children: ReactNode }) {
  const [prints, setPrints] = useState<ReadonlyMap<string, BegunPrint>>(new Map());
  const begin = useCallback<BegunPrints['begin']>((api, patientInvoiceId) => {
    const outcome = api.printPatientInvoice(patientInvoiceId);
    // Told where the invoice is open.
    outcome.catch(() => {});
    const print: BegunPrint = {
      outcome,
      onSettled: () => setPrints(prints => new Map([...prints].filter(([, one]) => one !== print))),
    };
    setPrints(prints => new Map([...prints, [patientInvoiceId, print]]));
  }, []);
  const [chats, setChats] = useState<ReadonlyMap<string, SentDocument | null>>(new Map());
  const keepChat = useCallback<BegunPrints['keepChat']>((id, opened) => setChats(chats => new Map([...chats, [id, opened]])), []);
  const kept = useMemo(
    () => ({ begin, of: (id: string) => prints.get(id), keepChat, chatOf: (id: string) => chats.get(id) ?? null }),
    [begin, prints, keepChat, chats],
  );
  return <BegunPrintsContext value={kept}>{children}</BegunPrintsContext>;
}

export function useBegunPrints(): BegunPrints {
  const prints = useContext(BegunPrintsContext);
  if (!prints) throw new Error('Nothing here keeps the prints of invoices');
  return prints;
}
