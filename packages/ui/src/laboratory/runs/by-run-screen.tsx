import { hasPermission, sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import {
  Loading,
  Mailbox,
  type MailboxHandle,
  type MailboxItem,
  Notice,
  noteOpeningFailed,
  Page,
  Pill,
  useLastOpenRowId,
} from '@orvane/ui-kit';
import { useLayoutEffect, useRef, useState } from 'react';
import { useScreenKeys } from '../../keys/use-screen-keys.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ListSearch } from '../../reading/list-search.tsx';
import { useAnswer } from '../../reading/use-answer.ts';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import { useReportReadProblem } from '../../reading/use-report-read-problem.ts';
import { GoOnContext } from '../../saving/use-leave-after-saves.ts';
import { useLeaveRecordAfterSaves } from '../../saving/use-leave-record-after-saves.tsx';
import type { Leave } from '../../saving/use-leave-warning.ts';
import { count } from '../../words/count.ts';
import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { RunEntry, type RunEntryProps } from './run-entry.tsx';
import { filterTestsBySearch, type RunGroup, runGroups } from './run-groups.ts';

const PROBLEMS: RefusalWords = { FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.' };

type ByRunScreenProps = {
  api: RunEntryProps['api'] & Pick<Bridge, 'worklist'>;
  permissions: readonly string[];
  shell: Pick<ShellLink, 'onSynced' | 'reportReadProblem' | 'reportDraft'>;
};

/**
 * Lists the tests that have samples in the lab. The results of the open test are entered in a grid, for all patients together.
 */
export function ByRunScreen({ api, permissions, shell }: ByRunScreenProps) {
  const { round, readAgain } = useReloadCounter(shell);
  const reading = useAnswer('worklist', () => api.worklist({}), round);
  useReportReadProblem(shell, reading);
  const { answer: waiting, refusal } = reading;
  const problem = refusal !== null && problemOf(refusal, PROBLEMS);
  const [search, setSearch] = useState('');
  const listed = filterTestsBySearch(runGroups(waiting ?? []), search);
  const list = useRef<MailboxHandle>(null);
  const leave = useRef<Leave>(null);
  const leaving = useLeaveRecordAfterSaves();
  const own = useLastOpenRowId();
  /**
   * The open test. Each increase of `asks` moves the focus into the test's table of values. At 0, the focus stays where it is.
   */
  const [open, setOpen] = useState<{ testId: string; asks: number } | null>(own === null ? null : { testId: own, asks: 0 });
  /**
   * The id of the test that the user closed last. If no test is open, Enter in the empty search box moves the focus to this
   * test's row in the list.
   */
  const [left, setLeft] = useState<string>();
  const shown = listed.find(({ testId }) => testId === open?.testId);
  // A value of `asks` above 0 moves the focus into the open test. If a search hides this test, `asks` is reset, so that the focus
  // stays in the search box when the test appears again.
  if (open && open.asks > 0 && !shown) setOpen({ ...open, asks: 0 });

  const [first] = listed;
  const [named] = sortExactNamesFirst(listed, search, ({ shortCode, name }) => [shortCode, name]);
  /**
   * Moves the focus from the search box to the open test's row in the list, not to its value fields. Text typed next may be meant
   * for another patient, so it must not change a value.
   */
  function leadBack() {
    noteOpeningFailed();
    list.current?.focusList(open?.testId ?? left);
  }
  const area = useRef<HTMLDivElement>(null);
  useScreenKeys(area, event => {
    // While a test is open, its own pane handles Esc.
    if (!shown && event.key === 'Escape') list.current?.focusList();
  });
  const hasOpened = useRef(false);
  // A layout effect opens the first test before the list is painted, so that the test's table of values starts loading at once.
  useLayoutEffect(() => {
    if (hasOpened.current || !first) return;
    hasOpened.current = true;
    setOpen(now => now ?? { testId: first.testId, asks: 0 });
  }, [first]);

  async function choose(testId: string, how: 'pointer' | 'keys') {
    const isOpen = testId === shown?.testId;
    function show() {
      setOpen(now => ({ testId, asks: how === 'pointer' ? (now?.asks ?? 0) + 1 : 0 }));
    }
    const went = await leaving.goOn({
      go: show,
      goOrWarn: isOpen ? undefined : go => (leave.current ? leave.current(go) : go()),
      opensAnother: !isOpen,
    });
    if (!went) list.current?.focusList();
  }

  function close() {
    setLeft(open?.testId);
    setOpen(null);
    readAgain();
    list.current?.focusList();
  }

  const empty = search.trim() === '' ? 'No collected sample is waiting for results.' : `No run matches “${search.trim()}”.`;
  return (
    <Page title="By run">
      <div ref={area} className="flex h-full flex-col">
        {problem && waiting && (
          <div className="p-3">
            <Notice tone="problem">{problem}</Notice>
          </div>
        )}
        <div className="min-h-0 flex-1">
          <Mailbox
            ref={list}
            label="Runs"
            narrow
            takesResults
            leaving={leaving}
            toolbar={
              <ListSearch
                label="Search runs"
                placeholder="Test code, name or department"
                value={search}
                onChange={setSearch}
                open={search.trim() === '' ? leadBack : named && (() => choose(named.testId, 'pointer'))}
                isLooking={!waiting && refusal === null}
                takesResults
              />
            }
            items={listed.map(itemOf)}
            view={search}
            selected={shown?.testId ?? null}
            onSelect={choose}
            empty={waiting ? empty : problem || <Loading from="computer" />}
            footer={count(listed.length, 'run', 'runs')}
            nothingOpen="Choose a test to enter its results for every patient at once (↑ ↓ moves)"
          >
            {shown && (
              <GoOnContext value={leaving}>
                <RunEntry
                  key={shown.testId}
                  api={api}
                  testId={shown.testId}
                  shell={shell}
                  canChangeSource={hasPermission(permissions, 'lab-test-sources.change')}
                  leaveRef={leave}
                  onDraft={shell.reportDraft}
                  focusAsk={open?.asks ?? 0}
                  backButton={false}
                  onClose={close}
                />
              </GoOnContext>
            )}
          </Mailbox>
          {leaving.question}
        </div>
      </div>
    </Page>
  );
}

function itemOf({ testId, shortCode, name, department, samples, stat, late, sentBack }: RunGroup): MailboxItem {
  return {
    id: testId,
    label: `${shortCode} ${name}`,
    title: (
      <>
        <span className="font-mono">{shortCode}</span> {name}
      </>
    ),
    aside: count(samples, 'sample', 'samples'),
    detail: department,
    status: (
      <span className="inline-flex gap-2">
        {stat > 0 && <Pill tone="late">{stat} STAT</Pill>}
        {late > 0 ? <Pill tone="late">{late} late</Pill> : sentBack > 0 && <Pill tone="soon">{sentBack} sent back</Pill>}
      </span>
    ),
  };
}
