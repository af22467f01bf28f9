import { type ReactNode, useCallback, useState } from 'react';

/** The counter stays mounted behind other screens, so what it says is kept apart. */
export type Holder = 'screen' | 'counter';

type Told = {
  readProblem: boolean;
  /** All its typing is being saved. */
  isSending: boolean;
  /** What stands at the end of the bar's row. */
  rowEnd: ReactNode;
};

const NOTHING: Told = { readProblem: false, isSending: false, rowEnd: null };

/** What the open screen and the counter tell the shell about themselves. */
export function useReports() {
  const [told, setTold] = useState<Record<Holder, Told>>({ screen: NOTHING, counter: NOTHING });
  const tell = useCallback((holder: Holder, change: Partial<Told>) => {
    setTold(before => {
      const now = before[holder];
      const after = { ...now, ...change };
      const isSame = after.readProblem === now.readProblem && after.isSending === now.isSending && after.rowEnd === now.rowEnd;
      return isSame ? before : { ...before, [holder]: after };
    });
  }, []);
  // Changed in place: it is asked for when the person takes a step, and nothing draws it.
  const [typing] = useState({ screen: false, counter: false, pin: false });
  return { told, tell, typing };
}

export type Reports = ReturnType<typeof useReports>;
