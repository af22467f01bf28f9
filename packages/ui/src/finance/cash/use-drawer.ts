import type { Bridge } from '@orvane/requests';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReadProblem } from '../../reading/use-read-problem.ts';
import { problemText } from '../../records/office-problems.ts';
import { codeOf } from '../../words/refusal.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';

export type Drawer = Awaited<ReturnType<Bridge['drawer']>>;

type DrawerReads = Pick<Bridge, 'isCounter' | 'drawer'>;

/** Null for a computer that has none. */
async function readDrawer(api: DrawerReads): Promise<Drawer | null> {
  try {
    return (await api.isCounter()) ? await api.drawer() : null;
  } catch (error) {
    if (codeOf(error) === 'NOT_A_COUNTER') return null;
    throw error;
  }
}

/** What this computer's drawer should hold; the last reading stays while a later one fails. */
export function useDrawer(api: DrawerReads, shell: Pick<ShellLink, 'reportReadProblem'>, round: number) {
  const reading = useAnswer('drawer', async () => ({ drawer: await readDrawer(api) }), round);
  useReadProblem(shell, reading);
  const { answer, refusal } = reading;
  return {
    drawer: answer?.drawer ?? null,
    /** This computer turned out to have none. */
    hasNone: answer?.drawer === null,
    problem: refusal === null ? null : problemText(refusal, CASH_PROBLEMS),
  };
}
