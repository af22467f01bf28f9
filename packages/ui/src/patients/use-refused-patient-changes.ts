import type { Bridge } from '@orvane/requests';
import { useEffect, useRef } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { usePolled } from '../reading/use-polled.ts';
import { useReportReadProblem } from '../reading/use-report-read-problem.ts';
import { isPatientChange } from './patient-change.ts';

/**
 * Loads the changes to patients' details that the server has refused, and loads them again after each sync. `changes` is null
 * until the first response.
 */
export function useRefusedPatientChanges(
  api: Pick<Bridge, 'listConflicts' | 'syncStatus'>,
  shell: Pick<ShellLink, 'reportReadProblem'>,
  pollMs: number,
) {
  const reading = useAnswer('changes', async () => (await api.listConflicts()).filter(isPatientChange));
  const { answer: changes, readAgain: readChanges } = reading;
  useReportReadProblem(shell, reading);

  const { value: status } = usePolled(() => api.syncStatus(), pollMs);
  const mark = status && [status.lastSyncedAt, status.pending, status.conflicts, status.refused].join();
  const lastMark = useRef(mark);
  useEffect(() => {
    if (lastMark.current !== undefined && lastMark.current !== mark) readChanges();
    lastMark.current = mark;
  }, [mark, readChanges]);

  return { changes, readChanges };
}
