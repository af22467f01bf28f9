import { type ReactNode, useCallback, useState } from 'react';

/**
 * The pages that report their state, such as unsaved text, to the `AppShell` around them. The invoices page (`counter`) stays
 * mounted while another page (`screen`) is open, so both can report.
 */
export type Holder = 'screen' | 'counter';

type Told = {
  readProblem: boolean;
  /** Whether the page has unsaved text. An open question about leaving the page is rendered again when this changes. */
  hasDraft: boolean;
  /** The content at the end of the top bar. */
  rowEnd: ReactNode;
};

const NOTHING: Told = { readProblem: false, hasDraft: false, rowEnd: null };

/**
 * Stores what pages tell the `AppShell` around them, such as whether their data couldn't be loaded. The state of the invoices
 * page is stored separately, because this page stays mounted while another page is open.
 */
export function usePageReports(permissions: readonly string[]) {
  const [told, setTold] = useState<Record<Holder, Told>>({ screen: NOTHING, counter: NOTHING });
  const [permissionsBefore, setPermissionsBefore] = useState(permissions);
  if (permissionsBefore !== permissions) {
    setPermissionsBefore(permissions);
    // Without the permission, the requests that were refused aren't sent again. So no later success would remove the warning.
    setTold(({ screen, counter }) => ({
      screen: { ...screen, readProblem: false },
      counter: { ...counter, readProblem: false },
    }));
  }
  const tell = useCallback((holder: Holder, change: Partial<Told>) => {
    setTold(before => {
      const now = before[holder];
      const after = { ...now, ...change };
      const isSame = after.readProblem === now.readProblem && after.hasDraft === now.hasDraft && after.rowEnd === now.rowEnd;
      return isSame ? before : { ...before, [holder]: after };
    });
  }, []);
  // Whether the open page, the invoices page and the PIN dialog contain unsaved text. This object is changed directly, because
  // the next click or key press may come before the next render.
  const [typing] = useState({ screen: false, counter: false, pin: false });
  return { told, tell, typing };
}

export type Reports = ReturnType<typeof usePageReports>;
