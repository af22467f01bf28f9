/*
 * Reads the conflict list, keeps only the patient changes from it in state, and polls the sync
 * status beside it. The two are joined by a text mark made from the status: when the mark differs
 * from the previous one, the list is read again. The returned read function does the same on
 * demand.
 */
import type { PatientChangeItem } from '@orvane/application';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';
import { isPatientChange } from '../flags/patient-change.ts';
import type { ShellLink } from '../frame/shell-link.ts';
import { useNewest } from '../reading/use-newest.ts';
import { usePolled } from '../reading/use-polled.ts';

/** The changes of patients' details that the server did not take; null until they are read. Read again as the sync moves. */
export function usePatientChanges(
  api: Pick<Bridge, 'listConflicts' | 'syncStatus'>,
  { reportReadProblem }: Pick<ShellLink, 'reportReadProblem'>,
  pollMs: number,
) {
  const [changes, setChanges] = useState<readonly PatientChangeItem[] | null>(null);
  const begin = useNewest();
  const readChanges = useCallback(async () => {
    const isNewest = begin();
    try {
      const all = await api.listConflicts();
      // A reply overtaken by a later read is dropped, so an old list can't replace a newer one.
      if (!isNewest()) return;
      setChanges(all.filter(isPatientChange));
      reportReadProblem(false);
    } catch {
      if (isNewest()) reportReadProblem(true);
    }
  }, [api, begin, reportReadProblem]);
  useEffect(() => {
    readChanges();
  }, [readChanges]);

  const { value: status } = usePolled(() => api.syncStatus(), pollMs);
  const mark = status && [status.lastSyncedAt, status.pending, status.conflicts, status.refused].join();
  const lastMark = useRef(mark);
  useEffect(() => {
    // The first mark is only stored, because the effect above has already read the list. After
    // that, `pending` going from 3 to 2 is enough to read again.
    if (lastMark.current !== undefined && lastMark.current !== mark) readChanges();
    lastMark.current = mark;
  }, [mark, readChanges]);

  return { changes, readChanges };
}
