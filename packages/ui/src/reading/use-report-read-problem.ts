import { useEffect } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import type { Answered } from './use-answer.ts';

/**
 * Shows a warning in the window's sync status if the page's main data couldn't be loaded. The warning disappears after a
 * successful request.
 */
export function useReportReadProblem(
  { reportReadProblem }: Pick<ShellLink, 'reportReadProblem'>,
  { answer, refusal }: Pick<Answered<unknown>, 'answer' | 'refusal'>,
): void {
  useEffect(() => {
    if (refusal !== null || answer !== null) reportReadProblem(refusal !== null);
  }, [reportReadProblem, answer, refusal]);
}
