import { type ReactNode, useState } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';
import type { Place } from '../frame/page-slots.tsx';
import { RecordHistory, WithHistory } from './record-history.tsx';

type FormColumn = {
  /** Of the mailbox. */
  column: { side: ReactNode; sideFoot: ReactNode };
  /** Where its form draws its side parts and its save bar. */
  places: { side: Place; saveSide: Place };
  /** For the record's "History" button; left out for whoever may not read it. */
  history: { open: boolean; onToggle: () => void } | undefined;
};

type Options = {
  api: Pick<Bridge, 'listAudit'>;
  record: { id: string; name: string } | null;
  seesHistory: boolean;
  /** Stands in the column while the form has no part there. */
  hint?: string;
};

/** The third column of a form beside a list: what helps with the form and saves it, or the record's history in their place. */
export function useFormColumn({ api, record, seesHistory, hint }: Options): FormColumn {
  const [side, setSide] = useState<HTMLElement | null>(null);
  const [saveSide, setSaveSide] = useState<HTMLElement | null>(null);
  // It belongs to the record that it was opened for, and shows again with it.
  const [historyOf, setHistoryOf] = useState<string | null>(null);
  const open = record !== null && historyOf === record.id;
  const close = () => setHistoryOf(null);
  return {
    column: {
      side: (
        <WithHistory history={open && <RecordHistory api={api} about={record.id} name={record.name} onClose={close} />}>
          <div ref={setSide} className="peer grid gap-4" />
          {hint && <p className="hidden text-small text-muted peer-empty:block">{hint}</p>}
        </WithHistory>
      ),
      sideFoot: <div ref={setSaveSide} hidden={open} className="px-3 pb-3 empty:hidden" />,
    },
    places: { side, saveSide },
    history: seesHistory && record ? { open, onToggle: () => setHistoryOf(open ? null : record.id) } : undefined,
  };
}
