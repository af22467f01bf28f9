import { useEffect } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import type { Answered } from './use-answer.ts';

/** Tells the shell after each reading whether the screen's main one fails. */
export function useReadProblem(
  { reportReadProblem }: Pick<ShellLink, 'reportReadProblem'>,
  { last, refusal }: Pick<Answered<unknown>, 'last' | 'refusal'>,
): void {
  useEffect(() => {
    if (refusal !== null || last !== null) reportReadProblem(refusal !== null);
  }, [reportReadProblem, last, refusal]);
}
