// Lists the cash counts of yesterday and today that differ from the expected amount, in all cash drawers of the lab. Clicking a
// count opens the ledger of its drawer.
import type { CashLedger } from '@orvane/contracts';
import { calendarDate } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, Notice } from '@orvane/ui-kit';
import { useAnswer } from '../../reading/use-answer.ts';
import { yesterdayAndToday } from '../report-days.ts';
import { describeCountDifference } from './ledger-text.ts';

export type MismatchReads = Pick<Bridge, 'cashMismatches'>;

type Props = {
  api: MismatchReads;
  today: string;
  timeZone: string;
  counters: CashLedger['counters'];
  /** The list reloads whenever this number changes. */
  round: number;
  /** Called with the id of the drawer's computer and the day of the count. */
  onOpen: (drawer: string, day: string) => void;
};

export function RecentMismatches({ api, today, timeZone, counters, round, onOpen }: Props) {
  const { answer, refusal } = useAnswer(today, () => api.cashMismatches(yesterdayAndToday(today)), round);
  // Shows no error if the list can't be loaded: the ledger on the same page already reports a missing connection.
  if (!answer || answer.length === 0 || refusal !== null) return null;
  return (
    <Notice>
      <span className="flex flex-wrap items-center gap-x-3">
        Counts that differ:
        {answer.map(({ id, at, labComputerInvoiceCode: code, countedPaise, expectedPaise }) => {
          const counter = counters.find(one => one.code === code);
          const day = calendarDate(at, timeZone);
          const difference = describeCountDifference(countedPaise - expectedPaise);
          const words = `Drawer ${code}, ${difference}${day < today ? ' yesterday' : ''}`;
          return counter ? (
            <Button key={id} variant="text" size="xs" onClick={() => onOpen(counter.id, day)}>
              {words}
            </Button>
          ) : (
            <span key={id}>{words}</span>
          );
        })}
      </span>
    </Notice>
  );
}
