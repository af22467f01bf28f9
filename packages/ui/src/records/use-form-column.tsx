import type { Bridge } from '@orvane/requests';
import { classes } from '@orvane/ui-kit';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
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
  /** What the screen read last: each new reading may follow a change, which the open history then lacks. */
  data: unknown;
  /** Stands in the column while the form has no part there. */
  hint?: string;
};

/** The third column of a form beside a list: what helps with the form and saves it, or the record's history in their place. */
export function useFormColumn({ api, record, seesHistory, data, hint }: Options): FormColumn {
  const [side, setSide] = useState<HTMLElement | null>(null);
  const [saveSide, setSaveSide] = useState<HTMLElement | null>(null);
  // It belongs to the record that it was opened for, and shows again with it.
  const [historyOf, setHistoryOf] = useState<string | null>(null);
  const open = record !== null && historyOf === record.id;
  const close = () => setHistoryOf(null);
  // In a narrow window the column stands under the form, out of sight.
  const place = useRef<HTMLDivElement>(null);
  const [asked, setAsked] = useState(0);
  useLayoutEffect(() => {
    if (asked > 0) place.current?.scrollIntoView({ block: 'start' });
  }, [asked]);
  function toggle({ id }: { id: string }) {
    setHistoryOf(open ? null : id);
    if (!open) setAsked(count => count + 1);
  }
  return {
    column: {
      side: (
        <WithHistory
          history={
            open && (
              <div ref={place} className="scroll-mt-3 max-xl:min-h-dvh">
                <RecordHistory api={api} about={record.id} name={record.name} version={data} onClose={close} />
              </div>
            )
          }
        >
          <div ref={setSide} className="peer grid gap-4" />
          {hint && <p className="hidden text-small text-muted peer-empty:block">{hint}</p>}
        </WithHistory>
      ),
      sideFoot: (
        <div
          ref={setSaveSide}
          className={classes('px-3 pb-3 empty:hidden', open && 'not-has-[button:enabled,[aria-busy],[role=alert]]:hidden')}
        />
      ),
    },
    places: { side, saveSide },
    history: seesHistory && record ? { open, onToggle: () => toggle(record) } : undefined,
  };
}
