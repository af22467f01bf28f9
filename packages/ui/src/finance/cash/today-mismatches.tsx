// Lists today's cash counts that differ from the expected amount, in all cash drawers of the lab. Clicking a count opens the
// ledger of its drawer.
import type { CashLedger } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, Notice } from '@orvane/ui-kit';
import { useAnswer } from '../../reading/use-answer.ts';
import { describeCountDifference } from './ledger-text.ts';

export type MismatchReads = Pick<Bridge, 'cashMismatches'>;

type Props = {
  api: MismatchReads;
  today: string;
  counters: CashLedger['counters'];
  /** The list reloads whenever this number changes. */
  round: number;
  onOpen: (drawer: string) => void;
};

export function TodayMismatches({ api, today, counters, round, onOpen }: Props) {
  const { answer, refusal } = useAnswer(today, () => api.cashMismatches({ from: today, to: today }), round);
  // Shows no error if the list can't be loaded: the ledger on the same page already reports a missing connection.
  if (!answer || answer.length === 0 || refusal !== null) return null;
  return (
    <Notice>
      <span className="flex flex-wrap items-center gap-x-3">
        Today’s counts that differ:
        {answer.map(({ id, labComputerInvoiceCode: code, countedPaise, expectedPaise }) => {
          const counter = counters.find(one => one.code === code);
          const words = `Drawer ${code}, ${describeCountDifference(countedPaise - expectedPaise)}`;
          return counter ? (
            <Button key={id} variant="text" size="xs" onClick={() => onOpen(counter.id)}>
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
