import { type ReactNode, useCallback, useState } from 'react';

/**
 * The page that reports its state: the invoices page (`counter`) or the open page (`screen`). The invoices page stays mounted
 * while other pages are open, so both can report.
 */
export type Holder = 'screen' | 'counter';

type Told = {
  readProblem: boolean;
  /** True if all of the page's unsaved text is being saved, not only a part of it. */
  isSending: boolean;
  /** The content at the end of the top bar. */
  rowEnd: ReactNode;
};

const NOTHING: Told = { readProblem: false, isSending: false, rowEnd: null };

/**
 * Stores what the open page and the invoices page report to the `AppShell` around them, such as whether their data couldn't be
 * loaded.
 */
export function usePageReports() {
  const [told, setTold] = useState<Record<Holder, Told>>({ screen: NOTHING, counter: NOTHING });
  const tell = useCallback((holder: Holder, change: Partial<Told>) => {
    setTold(before => {
      const now = before[holder];
      const after = { ...now, ...change };
      const isSame = after.readProblem === now.readProblem && after.isSending === now.isSending && after.rowEnd === now.rowEnd;
      return isSame ? before : { ...before, [holder]: after };
    });
  }, []);
  // Whether there is unsaved text. This object is changed directly, because it is only read when the user does something, not
  // when rendering.
  const [typing] = useState({ screen: false, counter: false, pin: false });
  return { told, tell, typing };
}

export type Reports = ReturnType<typeof usePageReports>;
