import { Notice, UndoNotice } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { runOneAfterAnother } from '../saving/run-one-after-another.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { useActiveSwitch } from './use-active-switch.ts';

type SwitchOffInput = {
  /**
   * Functions from `useListSelectionAndForm`: `go` opens a record, `guard` asks about unsaved text before an action, and
   * `readAgain` reloads the list.
   */
  records: { go: (id: string) => void; guard: (step: () => void) => void; readAgain: () => Promise<unknown> };
  send: (id: string, active: boolean) => Promise<unknown>;
  /** The message after a record was deactivated, such as "Vendor retired." */
  done: string;
  noteFailure: (error: unknown) => void;
  problems: RefusalWords;
};

type SwitchOff = {
  /** Opens the record, and activates or deactivates it. */
  switchActive: (id: string, active: boolean) => void;
  /** An error message, or the message with the Undo button after a record was deactivated. */
  notices: ReactNode;
};

/**
 * Lets the user activate or deactivate a record. A deactivated record can't be selected elsewhere. After deactivating a record,
 * the user can undo it.
 */
export function useActiveSwitchWithUndo({ records, send, done, noteFailure, problems }: SwitchOffInput): SwitchOff {
  const [problem, setProblem] = useState<string | null>(null);
  const { run, undo } = useActiveSwitch({
    async send(id, active) {
      records.go(id);
      await runOneAfterAnother(id, () => send(id, active));
    },
    reload: records.readAgain,
    noteFailure,
    onProblem: setProblem,
    problems,
  });

  return {
    switchActive: (id, active) => run(id, active, !active),
    notices: (
      <>
        {problem && <Notice tone="problem">{problem}</Notice>}
        {undo && <UndoNotice text={done} onUndo={() => records.guard(undo.run)} onDismiss={undo.dismiss} />}
      </>
    ),
  };
}
