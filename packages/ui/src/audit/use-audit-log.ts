import type { AuditEntry, AuditQuery } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { knownRefusal } from '../words/refusal.ts';
import { AUDIT_PROBLEMS, OTHER_PROBLEM } from './audit-words.ts';

export type Query = Partial<AuditQuery>;

type Shown = { query: Query; entries: readonly AuditEntry[]; nextCursor: string | null };

/**
 * Loads the audit entries that match the query, page by page. While `query` is null, nothing is loaded and the last entries stay.
 */
export function useAuditLog(api: Pick<Bridge, 'listAudit'>, shell: Pick<ShellLink, 'reportReadProblem'>, query: Query | null) {
  const [shown, setShown] = useState<Shown | null>(null);
  const [busy, setBusy] = useState(false);
  /** The error message if the latest request for entries failed, with a function that retries. */
  const [refused, setRefused] = useState<{ problem: string; readAgain: () => void } | null>(null);
  const begin = useNewestRequest();
  // A ref and not state, because the end of the table can come into view again before React renders. The same page must not load
  // twice.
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
    if (asked === null) return;
    // Also removes the button "Try again", which would load the previous query.
    setRefused(null);
    read(JSON.parse(asked), null);
  }, [asked, read]);

  /** False until the entries of the chosen query are loaded. */
  const isCurrent = shown !== null && JSON.stringify(shown.query) === asked;
  function readMore() {
    // The end of the old list can still come into view after another query was chosen. Its next page would replace the new list.
    if (isCurrent && shown.nextCursor && !reading.current) read(shown.query, shown);
  }
  return { shown, isCurrent, busy, refused, readMore };
}
