import type { MoneyMonth } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, Dialog, FormFoot, Notice } from '@orvane/ui-kit';
import { useChange } from '../../records/use-change.ts';
import { count } from '../../words/count.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { formatWhen } from '../../words/time-text.ts';
import { unsentText } from './ledger-lines.ts';
import { monthName } from './months.ts';

const CLOSE_PROBLEMS: RefusalWords = {
  MONTH_NOT_CLOSABLE:
    'This month can’t be closed now: months close in order, once they have ended. Refresh to see where the months stand.',
  FORBIDDEN: 'You don’t have permission to close a month. Ask an administrator.',
};

/** The month that the user asked to close, with its data from that moment. */
export type Closing = {
  month: MoneyMonth;
  /** How many of the month's entries on this computer aren't sent to the server yet. */
  unsent: number;
};

type CloseMonthDialogProps = {
  api: Pick<Bridge, 'closeMonth'>;
  /** The month to close, or null while the dialog is closed. */
  closing: Closing | null;
  timeZone: string;
  onClose: () => void;
  onClosed: (month: MoneyMonth) => void;
};

export function CloseMonthDialog({ closing, ...rest }: CloseMonthDialogProps) {
  return closing && <Asked {...closing} {...rest} />;
}

function Asked({ api, month, unsent, timeZone, onClose, onClosed }: Omit<CloseMonthDialogProps, 'closing'> & Closing) {
  const { run, busy, problem } = useChange(() => {}, CLOSE_PROBLEMS);
  const name = monthName(month.month);
  const close = () => run(async () => onClosed(await api.closeMonth(month.month)));
  return (
    // Closing a month can't be undone. The dialog stays open while the request runs, so that the user doesn't think that the
    // request was cancelled.
    <Dialog open title={`Close ${name}`} width="md" busy={busy} onClose={onClose}>
      <div className="grid gap-4">
        <p>
          Closing freezes {name}’s figures. Anything entered for its days later shows in the open month as a late entry, naming
          its day.
        </p>
        <WarningList warnings={month.warnings} unsent={unsent} timeZone={timeZone} />
        <p className="font-bold">A closed month is never reopened.</p>
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" disabled={busy} data-autofocus="" onClick={onClose}>
            Cancel
          </Button>
          <Button size="sm" variant="danger-filled" busy={busy} busyLabel="Closing…" onClick={close}>
            Close month
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

type WarningListProps = { warnings: MoneyMonth['warnings']; unsent: number; timeZone: string };

/** Lists problems to solve before the month is closed, such as unsent entries. The user can close the month anyway. */
export function WarningList({ warnings, unsent, timeZone }: WarningListProps) {
  const { computersBehind = [], openFlags = 0, waitingDiscounts = 0 } = warnings ?? {};
  const items = computersBehind.map(({ id, name, lastSyncedAt }) => ({
    key: id,
    text: `${name || 'A computer'} · ${lastSyncedAt ? `last synced ${formatWhen(lastSyncedAt, timeZone)}` : 'never synced'}`,
  }));
  if (unsent > 0) items.unshift({ key: 'unsent', text: `This computer · ${unsentText(unsent)}` });
  const isMissingEntries = items.length > 0;
  if (openFlags > 0) items.push({ key: 'flags', text: count(openFlags, 'open flag', 'open flags') });
  if (waitingDiscounts > 0) {
    const text = count(waitingDiscounts, 'discount request waiting', 'discount requests waiting');
    items.push({ key: 'discounts', text });
  }
  if (items.length === 0) {
    return <p className="text-muted">Every computer has synced since the month ended, and nothing is waiting.</p>;
  }
  return (
    <div className="grid gap-1">
      <p className="font-bold text-warn">
        {isMissingEntries ? 'Not synced since the month ended, so entries on them are not in its figures yet:' : 'Still open:'}
      </p>
      <ul aria-label="Before closing" className="list-disc pl-5">
        {items.map(({ key, text }) => (
          <li key={key}>{text}</li>
        ))}
      </ul>
    </div>
  );
}
