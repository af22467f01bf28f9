import type { CatalogTestUpdateReview, Department } from '@orvane/contracts';
import { Mailbox, type MailboxHandle, Notice, Page, UndoNotice } from '@orvane/ui-kit';
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { count } from '../../common/count.ts';
import type { OpenTarget, ShellLink } from '../../common/shell-link.ts';
import { useLeaveGuard } from '../../common/use-leave-guard.tsx';
import { ListFilters } from '../../records/list-filters.tsx';
import { problemText } from '../../records/problems.ts';
import { HistoryButton } from '../../records/record-history.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useFormColumn } from '../../records/use-form-column.tsx';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';
import { ListFileMenu, ListFooter } from '../lists/list-file-menu.tsx';
import { OpenImport } from '../lists/open-import.tsx';
import { usePriceList } from '../lists/use-price-list.ts';
import { useSourceKit } from '../sources/use-source-kit.ts';
import { type SourceBridge, vendorMakingAs } from '../sources/vendors.ts';
import { AddModes, AddPane } from './add-pane.tsx';
import { CatalogTestEditor } from './catalog-test-editor.tsx';
import { countOf, departmentName, listedTests, SHOW_ITEMS, SORTS, type TestsView } from './test-list.ts';
import { testRow } from './test-row.tsx';
import { type AddMode, useAdding } from './use-adding.ts';
import { useTestSwitch } from './use-test-switch.tsx';

const NEEDS_CONNECTION = 'Tests need a connection to the server.';

/** In the place of a test's id, while one is added. */
const ADD = 'add';
/** The same while a price list is imported. */
const IMPORT = 'import';

export type TestsScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  seesCosts?: boolean;
  /** The person may make an outlab or a supplier on the spot. */
  makesVendors?: boolean;
  canEditTests?: boolean;
  canEditRules?: boolean;
  /** The lab's rules may hold under a condition only. */
  ruleConditions?: boolean;
  /** For those who may read histories. */
  audit?: Pick<Bridge, 'listAudit'> | null;
  open?: Extract<OpenTarget, { kind: 'catalog-test' }> | undefined;
};

/** The lab's catalog of tests. */
export function TestsScreen(props: TestsScreenProps) {
  if (!props.loggedInOffline) return <Tests {...props} />;
  return (
    <Page title="Tests">
      <Notice tone="problem">
        {NEEDS_CONNECTION} You logged in offline, so they can’t be shown or changed: log out and log in online.
      </Notice>
    </Page>
  );
}

async function readTests(api: SourceBridge, canEditTests: boolean) {
  const none = <Row,>(): Promise<Row[]> => Promise.resolve([]);
  const [tests, departments, packages, reviews, analytes] = await Promise.all([
    api.listCatalogTests(),
    canEditTests ? api.listDepartments() : none<Department>(),
    canEditTests ? api.listPackages() : none<never>(),
    canEditTests ? api.listCatalogTestUpdateReviews().catch(() => []) : none<CatalogTestUpdateReview>(),
    canEditTests ? api.listAnalytes().catch(() => undefined) : undefined,
  ]);
  // The first of a test counts.
  const reviewOf = new Map(reviews.toReversed().map(review => [review.catalogTestId, review]));
  return { tests, departments, packages, reviewOf, analytes };
}

const NOTHING: Awaited<ReturnType<typeof readTests>> = {
  tests: [],
  departments: [],
  packages: [],
  reviewOf: new Map(),
  analytes: undefined,
};

function Tests(props: TestsScreenProps) {
  const {
    shell,
    makesVendors = false,
    canEditTests = true,
    canEditRules = false,
    seesCosts = false,
    ruleConditions = false,
    audit,
    open,
  } = props;
  const api = useMemo(() => vendorMakingAs(props.api, makesVendors), [props.api, makesVendors]);
  const sources = useSourceKit(canEditTests ? api : null);
  const read = useAdminData(shell, false, () => readTests(api, canEditTests), TESTS_PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  const { tests, departments, packages, reviewOf, analytes } = data ?? NOTHING;

  const [view, setView] = useState<TestsView>({ show: null, words: '', order: 'code' });
  const look = (change: Partial<TestsView>) => setView(before => ({ ...before, ...change }));
  const listed = useMemo(() => listedTests(tests, departments, reviewOf, view), [tests, departments, reviewOf, view]);

  // What was chosen: a test's id or the add pane. Until then the first listed test is open.
  const [pane, setPane] = useState<string | null>(open?.id ?? null);
  // Its form stays as it was typed, and the list shows where the new test stands.
  const [madeId, setMadeId] = useState<string | null>(null);
  const openId = pane === ADD ? null : (pane ?? listed[0]?.id ?? null);
  const test = tests.find(({ id }) => id === openId);
  const { onDraft, guard, dialog } = useLeaveGuard(shell);
  const adding = useAdding();
  // The person may have gone on before an answer comes: what is open by then must not close under their hands.
  const latest = useRef({ pane, openId, offer: adding.offer });
  latest.current = { pane, openId, offer: adding.offer };
  const onTestDraft = useCallback(
    (hasTyping: boolean) => {
      // Typing keeps its test open, whatever the list shows.
      if (hasTyping) setPane(now => now ?? latest.current.openId);
      onDraft(hasTyping);
    },
    [onDraft],
  );

  const [problem, setProblem] = useState<string | null>(null);
  const switching = useTestSwitch({ api, packages, reload, noteFailure, onProblem: setProblem });
  const restart = useRestart();
  const list = useRef<MailboxHandle>(null);
  // The button that decided on an update went with the old editor.
  useEffect(() => {
    if (restart.round > 0 && document.activeElement === document.body) list.current?.focusList();
  }, [restart.round]);
  const prices = usePriceList({ api, tests, departments, reload, noteFailure, onProblem: setProblem });
  const { importing } = prices;

  const heldIn = packages.filter(one => one.active && openId !== null && one.testIds.includes(openId));
  const { column, places, history } = useFormColumn({
    api,
    record: test && !importing.open ? { id: test.id, name: test.content.name } : null,
    seesHistory: Boolean(audit),
    hint: 'Choose a parameter in the table to change it and its normal ranges.',
  });

  function choose(id: string | null) {
    setMadeId(null);
    restart.forget();
    importing.close();
    setPane(id);
  }
  const openAdding = () =>
    guard(() => {
      adding.start();
      choose(ADD);
    });
  const changeMode = (mode: AddMode) => guard(() => adding.set({ mode, offer: null }));

  const editorOf = (testId: string | null): ReactNode => (
    <CatalogTestEditor
      key={`${testId ?? `${ADD} ${adding.round}`} ${restart.round}`}
      api={api}
      sources={sources}
      testId={testId}
      startTab={restart.words ? 'Update' : testId !== null && testId === open?.id ? open.tab : undefined}
      cardSteps={history && <HistoryButton {...history} />}
      lead={<AddModes mode="Our own test" onChange={changeMode} />}
      departments={departments}
      analytes={analytes}
      tests={tests}
      packages={heldIn}
      review={testId === null ? undefined : reviewOf.get(testId)}
      reviewWords={restart.words}
      active={test?.active}
      onSwitchActive={
        test &&
        (() => {
          setPane(test.id);
          switching.ask(test);
        })
      }
      canChange={canChange}
      seesCosts={seesCosts}
      canEditTest={canEditTests}
      canEditRules={canEditRules}
      ruleConditions={ruleConditions}
      parameterSide={places.side}
      saveSide={places.saveSide}
      onMade={setMadeId}
      onChanged={reload}
      onFailure={noteFailure}
      onDraft={onTestDraft}
      onReviewSettled={async words => {
        const isRead = (await reload()) !== null;
        // A review that was not read again must not come back as if it were the newer one.
        if (words !== null && !isRead) return false;
        if (latest.current.openId !== testId) return true;
        setPane(testId);
        restart.now(words);
        return true;
      }}
      onCancel={() => {
        onDraft(false);
        choose(null);
      }}
    />
  );

  const isOwn = adding.mode === 'Our own test';
  const isEditing = pane === ADD ? isOwn : openId !== null;
  const detail = importing.open ? (
    <OpenImport importing={importing} places={places} />
  ) : pane === ADD && !isOwn ? (
    <AddPane
      api={api}
      sources={sources}
      seesCosts={seesCosts}
      canChange={canChange}
      adding={adding}
      onAlreadyOn={reload}
      onMode={changeMode}
      onDone={async (made, costRefusal) => {
        setProblem(
          costRefusal
            ? `${made.content.name} is on, but its cost was not saved: ${problemText(costRefusal, TESTS_PROBLEMS)}`
            : null,
        );
        if (latest.current.pane === ADD && latest.current.offer === adding.offer) {
          onDraft(false);
          adding.set({ offer: null });
          choose(made.id);
        }
        await reload();
        // After the reading, which would turn changes on again.
        if (costRefusal) noteFailure(costRefusal);
      }}
      onDraft={onDraft}
      onFailure={noteFailure}
      guard={guard}
    />
  ) : (
    isEditing && editorOf(openId)
  );

  return (
    <Page title="Tests">
      <ServerList
        read={read}
        loggedInOffline={false}
        what="Tests"
        notices={
          <>
            {problem && <Notice tone="problem">{problem}</Notice>}
            {switching.undo && (
              <UndoNotice text="Test deactivated." onUndo={switching.undo.run} onDismiss={switching.undo.dismiss} />
            )}
          </>
        }
      >
        <Mailbox
          ref={list}
          label="Tests"
          items={listed.map(one =>
            testRow(one, {
              heading: departmentName(departments, one.content.departmentCode) || 'No department',
              review: reviewOf.get(one.id),
              onActivate: canEditTests && canChange && !one.active ? () => switching.ask(one) : null,
            }),
          )}
          selected={importing.open ? IMPORT : pane === ADD ? (madeId ?? ADD) : openId}
          onSelect={id => (importing.open || id !== openId) && guard(() => choose(id))}
          toolbar={
            <ListFilters
              label="Search tests"
              placeholder="Search by name or short code"
              words={view.words}
              onWords={words => look({ words })}
              show={
                canEditTests
                  ? {
                      items: SHOW_ITEMS,
                      countOf: id => countOf(tests, id, reviewOf),
                      active: view.show,
                      onChange: show => look({ show }),
                    }
                  : undefined
              }
            />
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(canEditTests && canChange && { add: { label: 'Add test', onAdd: openAdding, place: 'list' as const } })}
          empty={
            tests.length === 0
              ? 'Nothing yet. Add a test from the master catalog, or create your own.'
              : 'None of your tests match.'
          }
          footer={
            <ListFooter
              count={count(listed.length, 'test', 'tests')}
              menu={
                canEditTests && (
                  <ListFileMenu
                    label="Price list"
                    onExport={prices.save}
                    canImport={canChange}
                    onImport={() =>
                      guard(() => {
                        // What was given up must not stand in the editor when no file is chosen.
                        restart.now(null);
                        importing.choose();
                      })
                    }
                  />
                )
              }
            />
          }
          nothingOpen={tests.length === 0 ? 'No tests yet' : 'Choose a test to see it (↑ ↓ moves)'}
          // The file's rows need the room.
          slimSide={importing.open !== null}
          {...((importing.open || isEditing) && (canEditTests || history?.open) && column)}
        >
          {detail}
        </Mailbox>
      </ServerList>
      {dialog}
      {switching.dialog}
    </Page>
  );
}

/** The editor starts afresh on the same test after a review, at times with words that it shows again. */
function useRestart() {
  const [state, setState] = useState<{ round: number; words: string | null }>({ round: 0, words: null });
  return {
    ...state,
    now: (words: string | null) => setState(({ round }) => ({ round: round + 1, words })),
    forget: () => setState(now => ({ ...now, words: null })),
  };
}
