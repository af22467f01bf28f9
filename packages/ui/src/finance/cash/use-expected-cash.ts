import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../menu/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReportReadProblem } from '../../reading/use-report-read-problem.ts';
import { problemText } from '../../records/office-problems.ts';
import { codeOf } from '../../words/refusal.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';

export type Drawer = Awaited<ReturnType<Bridge['drawer']>>;

type DrawerReads = Pick<Bridge, 'isCounter' | 'drawer'>;

/** Returns null if this computer has no cash drawer. */
async function readDrawer(api: DrawerReads): Promise<Drawer | null> {
  try {
    return (await api.isCounter()) ? await api.drawer() : null;
  } catch (error) {
    if (codeOf(error) === 'NOT_A_COUNTER') return null;
    throw error;
  }
}

/** Loads the amount that this computer's cash drawer should hold. If a reload fails, the last loaded amount stays. */
export function useExpectedCash(api: DrawerReads, shell: Pick<ShellLink, 'reportReadProblem'>, round: number) {
  const reading = useAnswer('drawer', async () => ({ drawer: await readDrawer(api) }), round);
  useReportReadProblem(shell, reading);
  const { answer, refusal } = reading;
  return {
    drawer: answer?.drawer ?? null,
    /** True once the response says that this computer has no cash drawer. */
    hasNone: answer?.drawer === null,
    problem: refusal === null ? null : problemText(refusal, CASH_PROBLEMS),
  };
}
