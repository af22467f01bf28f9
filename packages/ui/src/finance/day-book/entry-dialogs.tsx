// The dialogs for adding, correcting and voiding entries of the day book, and for showing an entry's flags (warnings about a
// record). At most one of these dialogs is open at a time.
import type { VoucherEntry } from '@orvane/application';
import type { Bridge, HeldInvoicingSetup } from '@orvane/requests';
import { Button, Dialog, FormFoot, keyHint } from '@orvane/ui-kit';
import { FlagBanner } from '../../flags/flag-banner.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { formatRupees } from '../../words/money-text.ts';
import { ClosedMonthWarning } from './closed-month-warning.tsx';
import { CorrectForm } from './correct-form.tsx';
import { EntryLine } from './entry-line.tsx';
import { VoidForm } from './void-form.tsx';

/**
 * Adding carries only a day, because there is no entry yet. The other three kinds carry the entry
 * they act on, so the dialogs need no lookup by id.
 */
export type OpenDialog = { kind: 'add'; day: string } | { kind: 'void' | 'correct' | 'flags'; entry: VoucherEntry };

export type EntryDialogsProps = {
  api: Pick<Bridge, 'recordEntry' | 'voidEntry' | 'correctEntry'>;
  shell: Pick<ShellLink, 'reportDraft'>;
  open: OpenDialog | null;
  onOpen: (open: OpenDialog | null) => void;
  /**
   * While this is null or undefined, the dialogs for adding and correcting draw nothing, even if
   * `open` asks for them. Voiding and showing flags work without it.
   */
  setup: HeldInvoicingSetup | null | undefined;
  isCounter: boolean;
  today: string;
  timeZone: string;
  suggestions: readonly string[];
  closedThrough: string | null;
  /**
   * Called before the request to record an entry starts. If that request fails, `onAdded` doesn't
   * follow, so nothing done here may count on it.
   */
  onAdding: () => void;
  onAdded: (day: string) => void;
  onChanged: () => void;
};

export function EntryDialogs(props: EntryDialogsProps) {
  const { api, shell, open, onOpen, setup, isCounter, today, timeZone, suggestions, closedThrough } = props;
  const close = () => onOpen(null);
  const form = { isCounter, today, suggestions, onDraft: shell.reportDraft, onClose: close };
  switch (open?.kind) {
    // The day of a new entry is kept in `open`, not in the form. Choosing another date calls
    // `onOpen` with a new object of the same kind, so React keeps the same form and what was typed
    // in it.
    case 'add':
      return (
        setup && (
          <EntryLine
            {...form}
            title="Add an expense or income"
            setup={setup}
            entry={null}
            day={open.day}
            onDay={day => onOpen({ kind: 'add', day })}
            saveLabel={keyHint('Save', 'Enter')}
            onSave={async input => {
              props.onAdding();
              await api.recordEntry(input);
              // Reached only if recording succeeded, because a rejection leaves the function at
              // the `await` and goes back to the form. The day comes from the saved input.
              // `EntryLine` doesn't close itself after saving, so closing it or moving on is up to
              // `onAdded`.
              props.onAdded(input.labBusinessDay);
            }}
          >
            <ClosedMonthWarning day={open.day} closedThrough={closedThrough} />
          </EntryLine>
        )
      );
    case 'correct':
      return (
        setup && (
          <CorrectForm
            {...form}
            api={api}
            setup={setup}
            entry={open.entry}
            closedThrough={closedThrough}
            onDone={props.onChanged}
          />
        )
      );
    case 'void': {
      const { id, payee, amountPaise, labBusinessDay } = open.entry;
      return (
        <VoidForm
          title="Void this entry"
          explanation={`${payee} · ${formatRupees(amountPaise)}. The entry stays on record, marked as voided with your reason.`}
          confirmLabel="Void entry"
          warning={<ClosedMonthWarning day={labBusinessDay} closedThrough={closedThrough} what="change" />}
          onVoid={async reason => {
            // `onChanged` must wait for the request. Otherwise the entries could be read again
            // before the entry is voided.
            await api.voidEntry({ target: 'voucher-entry', targetId: id, reason });
            props.onChanged();
          }}
          onClose={close}
          onDraft={shell.reportDraft}
        />
      );
    }
    case 'flags':
      return (
        <Dialog open title="Flags on this entry" width="md" onClose={close}>
          <div className="grid gap-4">
            <FlagBanner ids={[open.entry.id]} timeZone={timeZone} />
            <FormFoot>
              <Button size="sm" data-autofocus="" onClick={close}>
                Close
              </Button>
            </FormFoot>
          </div>
        </Dialog>
      );
    default:
      return null;
  }
}
