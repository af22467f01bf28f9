import type { AuditEntry, AuditQuery } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import { useNewest } from '../reading/use-newest.ts';
import { knownRefusal } from '../words/refusal.ts';
import { AUDIT_PROBLEMS, OTHER_PROBLEM } from './audit-words.ts';

export type Query = Partial<AuditQuery>;

type Shown = { query: Query; entries: readonly AuditEntry[]; nextCursor: string | null };

/** The entries that answer a query, a page at a time. Without one, nothing is read and what was shown stays. */
export function useAuditLog(api: Pick<Bridge, 'listAudit'>, shell: Pick<ShellLink, 'reportReadProblem'>, query: Query | null) {
  const [shown, setShown] = useState<Shown | null>(null);
  const [busy, setBusy] = useState(false);
  /** Why the last page did not come, and the way to ask for it again. */
  const [refused, setRefused] = useState<{ problem: string; readAgain: () => void } | null>(null);
  const begin = useNewest();
  // The mark itself: the end of the table can come into view again before anything is drawn.
  const reading = useRef(false);

  const read = useCallback(
    async (asked: Query, before: Shown | null) => {
      const isNewest = begin();
      reading.current = true;
      setBusy(true);
      try {
        const cursor = before?.nextCursor;
        const page = await api.listAudit({ ...asked, ...(cursor && { cursor }) });
        if (!isNewest()) return;
        setShown({ ...page, query: asked, entries: [...(before?.entries ?? []), ...page.entries] });
        setRefused(null);
        shell.reportReadProblem(false);
      } catch (error) {
        if (!isNewest()) return;
        const problem = knownRefusal(error, AUDIT_PROBLEMS) ?? OTHER_PROBLEM;
        setRefused({ problem, readAgain: () => read(asked, before) });
        shell.reportReadProblem(true);
      }
      reading.current = false;
      setBusy(false);
    },
    [api, shell, begin],
  );

  const asked = query && JSON.stringify(query);
  useEffect(() => {
    if (asked !== null) read(JSON.parse(asked), null);
  }, [asked, read]);

  function readMore() {
    if (shown?.nextCursor && !reading.current) read(shown.query, shown);
  }
  return { shown, busy, refused, readMore };
}
