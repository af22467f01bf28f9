import type { Bridge } from '@orvane/requests';
import { classes } from '@orvane/ui-kit';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { Place } from '../look/page-slots.tsx';
import { RecordHistory, WithHistory } from './record-history.tsx';

type FormColumn = {
  /**
   * The content of the third column, and the part that stays visible at its bottom. Pass both to the list component `Mailbox`.
   */
  column: { side: ReactNode; sideFoot: ReactNode; sideHasCards: boolean };
  /** The elements in which the form shows its side content and its save bar. */
  places: { side: Place; saveSide: Place };
  /** Properties for the record's "History" button. Undefined if the user may not see the history. */
  history: { open: boolean; onToggle: () => void } | undefined;
};

type Options = {
  api: Pick<Bridge, 'listAudit'>;
  record: { id: string; name: string } | null;
  seesHistory: boolean;
  /**
   * The data that the page loaded last. When the page loads new data, an open change history reloads too, because the record may
   * have changed.
   */
  data: unknown;
  /** The text shown in the third column, next to the list and the form, while this column is empty. */
  hint?: string;
  /** Whether the form's part in the third column consists of white cards. The column is then grey. */
  hasCards?: boolean;
};

/**
 * The third column next to a list and its form. It shows a part of the form and the save bar, or the record's change history if
 * the user has opened it.
 */
export function useFormSideColumn({ api, record, seesHistory, data, hint, hasCards = true }: Options): FormColumn {
  const [side, setSide] = useState<HTMLElement | null>(null);
  const [saveSide, setSaveSide] = useState<HTMLElement | null>(null);
  // The id of the record whose history the user has opened. While another record is open, the history isn't shown, but this id is
  // kept.
  const [historyOf, setHistoryOf] = useState<string | null>(null);
  const open = record !== null && historyOf === record.id;
  const close = () => setHistoryOf(null);
  // Scrolls to the history when the user opens it. In a narrow window, the history is below the form and could be out of sight.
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
      sideHasCards: hasCards,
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
