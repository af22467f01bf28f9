import { Notice, UndoNotice } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import type { RefusalWords } from '../words/refusal.ts';
import { useChange } from './use-change.ts';

type SwitchOffInput = {
  /** Of `useRecordList`. */
  records: { go: (id: string) => void; guard: (step: () => void) => void; readAgain: () => Promise<unknown> };
  send: (id: string, isOff: boolean) => Promise<unknown>;
  /** "Vendor retired." */
  done: string;
  noteFailure: (error: unknown) => void;
  problems: RefusalWords;
};

type SwitchOff = {
  /** Opens the record, and turns it off or on again. */
  switchOff: (id: string, isOff: boolean) => Promise<void>;
  /** Why it was refused, and an Undo of the last one that was turned off. */
  notices: ReactNode;
};

/** Turns a record of a list off, so that nobody is offered it any more, and on again. */
export function useSwitchOff({ records, send, done, noteFailure, problems }: SwitchOffInput): SwitchOff {
  const [undoable, offerUndo] = useState<string | null>(null);
  const { run, busy, problem } = useChange(noteFailure, problems);

  const switchOff = (id: string, isOff: boolean) =>
    run(undefined, async () => {
      offerUndo(null);
      records.go(id);
      await send(id, isOff);
      if (isOff) offerUndo(id);
      records.readAgain();
    });

  return {
    switchOff,
    notices: (
      <>
        {problem && <Notice tone="problem">{problem}</Notice>}
        {undoable !== null && (
          <UndoNotice
            text={done}
            busy={busy}
            onUndo={() => records.guard(() => switchOff(undoable, false))}
            onDismiss={() => offerUndo(null)}
          />
        )}
      </>
    ),
  };
}
