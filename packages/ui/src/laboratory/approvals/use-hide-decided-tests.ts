import type { WorkInvoiceLine } from '@orvane/application';
import { useLatest } from '@orvane/ui-kit';
import { useState } from 'react';
import type { useDayOrCurrentWork } from '../../invoice-lists/use-day-or-current-work.ts';

type Test = { labTestId: string };

/**
 * Returns the loaded invoices without the tests that this user has approved or sent back. Call `hideDecided` with these tests. They
 * stay hidden until a list arrives that was requested after the decision, because older lists still show them as waiting.
 */
export function useHideDecidedTests({ page, pageRound }: ReturnType<typeof useDayOrCurrentWork>, round: number) {
  /** For each decided test, the value of `round` at the decision. `round` counts the requests for the list. */
  const [decidedAt, setDecidedAt] = useState<ReadonlyMap<string, number>>(new Map());
  // A sync may increase `round` while a test is being approved, so `hideDecided` reads the latest value from a ref.
  const latestRound = useLatest(round);
  const isHidden = ({ labTestId }: Test) => (decidedAt.get(labTestId) ?? -1) >= pageRound;
  const lines = page?.lines.map((line): WorkInvoiceLine => ({ ...line, tests: line.tests.filter(test => !isHidden(test)) }));
  return {
    lines: lines ?? [],
    hideDecided(tests: readonly Test[]) {
      const { current: round } = latestRound;
      setDecidedAt(before => new Map([...before, ...tests.map(({ labTestId }) => [labTestId, round] as const)]));
    },
  };
}
