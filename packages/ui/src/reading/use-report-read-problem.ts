import { useEffect } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import type { Answered } from './use-answer.ts';

/** Reports to the window's sync status whether the page's main data could be loaded. This happens after each request. */
export function useReportReadProblem(
  { reportReadProblem }: Pick<ShellLink, 'reportReadProblem'>,
  { answer, refusal }: Pick<Answered<unknown>, 'answer' | 'refusal'>,
): void {
  useEffect(() => {
    if (refusal !== null || answer !== null) reportReadProblem(refusal !== null);
  }, [reportReadProblem, answer, refusal]);
}
