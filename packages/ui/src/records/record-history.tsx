import type { AuditEntry } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, isFocusLost, Loading, Notice } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react';
import { useFocusKeepingProps } from '../keys/use-focus-keeping-props.ts';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { whenText } from '../words/date-texts.ts';
import { actionWords, changeLines } from './history-words.ts';
import { problemText } from './office-problems.ts';

const PAGE = 25;

type RecordHistoryProps = {
  api: Pick<Bridge, 'listAudit'>;
  /** The id of the record whose history is shown. */
  about: string;
  name: string;
  /** The history reloads whenever this value changes. */
  version?: unknown;
  onClose: () => void;
};

/** Shows who changed a record and when, from the server's audit log. */
export function RecordHistory(props: RecordHistoryProps) {
  // The key resets the component for another record, so that a late response isn't shown for the wrong record.
  return <History key={props.about} {...props} />;
}

function History({ api, about, name, version, onClose }: RecordHistoryProps) {
  const { entries, hasMore, busy, problem, read, readMore } = useAuditPages(api, about, version);
  const kept = useFocusKeepingProps<HTMLElement>(busy);
  return (
    <section {...kept} aria-label={`History of ${name}`} className="grid gap-3">
      <div className="flex items-center justify-between gap-2">
        <h3 className="text-lead font-semibold">History</h3>
        <Button size="sm" onClick={onClose}>
          Close
        </Button>
      </div>
      <p className="text-small text-muted">Every change to {name}, newest first, from the audit log.</p>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {!entries && !problem && <Loading from="server" onRetry={read} />}
      {entries?.length === 0 && <p className="text-muted">No change recorded yet.</p>}
      {entries && entries.length > 0 && (
        <ol className="grid gap-2">
          {entries.map(entry => (
            <Entry key={entry.id} entry={entry} />
          ))}
        </ol>
      )}
      {hasMore && (
        <Button size="sm" busy={busy} busyLabel="Reading…" onClick={readMore} className="justify-self-start">
          Show more
        </Button>
      )}
    </section>
  );
}

function Entry({ entry }: { entry: AuditEntry }) {
  return (
    <li className="grid gap-0.5 rounded-sheet border bg-paper px-3 py-2">
      <p className="font-semibold">{actionWords(entry.action)}</p>
      <p className="text-small text-muted">
        {entry.actorName ?? 'Someone the server doesn’t know'} · {whenText(entry.receivedAt)}
      </p>
      {changeLines(entry).map(line => (
        <p key={line} className="text-small wrap-anywhere">
          {line}
        </p>
      ))}
    </li>
  );
}

function useAuditPages(api: RecordHistoryProps['api'], about: string, version: unknown) {
  const [entries, setEntries] = useState<readonly AuditEntry[] | null>(null);
  const [cursor, setCursor] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewestRequest();

  const readPage = useCallback(
    async (from: string | null) => {
      const isNewest = begin();
      setBusy(true);
      setProblem(null);
      try {
        const page = await api.listAudit({ about, limit: PAGE, ...(from !== null && { cursor: from }) });
        if (!isNewest()) return;
        setEntries(shown => (from === null ? page.entries : [...(shown ?? []), ...page.entries]));
        setCursor(page.nextCursor);
      } catch (error) {
        if (!isNewest()) return;
        setProblem(problemText(error));
      }
      setBusy(false);
    },
    [api, about, begin],
  );

  const read = useCallback(() => {
    readPage(null);
  }, [readPage]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: A new version of the record has a new entry in its history.
  useEffect(read, [read, version]);
  return { entries, hasMore: cursor !== null, busy, problem, read, readMore: () => readPage(cursor) };
}

/** If there is a `history`, shows it instead of `children`. The children stay mounted, so that typed text isn't lost. */
export function WithHistory({ history, children }: { history: ReactNode; children: ReactNode }) {
  return (
    <>
      <div hidden={Boolean(history)}>{children}</div>
      {history}
    </>
  );
}

/** The button on a record's card that opens and closes its history. */
export function HistoryButton({ open, onToggle }: { open: boolean; onToggle: () => void }) {
  const button = useRef<HTMLButtonElement>(null);
  const wasOpen = useRef(open);
  // When the history's own "Close" button is clicked, the focus returns to the "History" button.
  useEffect(() => {
    if (wasOpen.current && !open && isFocusLost()) button.current?.focus();
    wasOpen.current = open;
  }, [open]);
  return (
    <Button ref={button} size="sm" variant="soft" aria-pressed={open} onClick={onToggle} className="aria-pressed:border-accent!">
      History
    </Button>
  );
}
