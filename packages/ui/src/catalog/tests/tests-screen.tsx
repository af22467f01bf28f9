import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Mailbox, Notice, Page, UndoNotice } from '@orvane/ui-kit';
import { useMemo, useState } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import type { OpenTarget, ShellLink } from '../../menu/shell-link.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { count } from '../../words/count.ts';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';
import { ListFileMenu, ListFooter } from '../lists/list-file-menu.tsx';
import { OpenImportPane } from '../lists/open-import-pane.tsx';
import { usePriceListFiles } from '../lists/use-price-list-files.ts';
import { useSourceKit } from '../sources/use-source-kit.ts';
import { vendorMakingAs } from '../sources/vendors.ts';
import { loadTestsAndRelatedData, NO_TESTS } from './load-tests-and-related-data.ts';
import { OpenTest } from './open-test.tsx';
import { countShownTests, departmentName, filterAndSortTests, SHOW_ITEMS, SORTS, type TestsView } from './test-list.ts';
import { testRow } from './test-row.tsx';
import { useOpenTest } from './use-open-test.ts';
import { useTestActivation } from './use-test-activation.tsx';

const NEEDS_CONNECTION = 'Tests need a connection to the server.';

/** Used in place of a test's id while the screen shows an imported file instead of a test. */
const IMPORT = 'import';

export type TestsScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  seesCosts?: boolean;
  /** Whether the user may add a new outside lab or supplier on this screen. */
  makesVendors?: boolean;
  canEditTests?: boolean;
  canEditRules?: boolean;
  /** Whether the lab's reference rules, which define normal ranges, can have conditions such as "1st trimester". */
  ruleConditions?: boolean;
  /** Loads the history of a test. Null or missing if the user may not see histories. */
  audit?: Pick<Bridge, 'listAudit'> | null;
  open?: Extract<OpenTarget, { kind: 'catalog-test' }> | undefined;
};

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
  const load = () => {
    // The open test stays open even if the reload removes it from the list. If the next test opened instead, a second click could
    // change that test by mistake.
    opened.stay();
    return loadTestsAndRelatedData(api, canEditTests);
  };
  const read = useAdminData(shell, false, load, TESTS_PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  // Equipment and vendors are requested only once, and without a connection their lists would stay empty. So the request waits
  // until the tests have loaded, which shows that there is a connection.
  const sources = useSourceKit(canEditTests && data ? api : null);
  const { tests, departments, packages, reviewOf } = data ?? NO_TESTS;

  const [view, setView] = useState<TestsView>({ show: null, words: '', order: 'code' });
  const look = (change: Partial<TestsView>) => setView(before => ({ ...before, ...change }));
  const listed = useMemo(() => filterAndSortTests(tests, departments, reviewOf, view), [tests, departments, reviewOf, view]);

  const [problem, setProblem] = useState<string | null>(null);
  const switching = useTestActivation({ api, packages, reload, noteFailure, onProblem: setProblem });
  const prices = usePriceListFiles({ api, departments, reload, noteFailure, onProblem: setProblem });
  const { importing } = prices;
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ content }) => [
    content.shortCode,
    content.name,
    ...(content.aliases ?? []),
  ]);
  const opened = useOpenTest({
    shell,
    tests,
    listed: closestFirst,
    search: view.words,
    startId: open?.id,
    reload,
    onMove: importing.close,
  });
  const { restart, rows } = opened;

  // After the user confirms or dismisses an update of a test, its editor restarts. If the focused button disappears, the list
  // gets the focus.
  useLostFocus(restart.round, () => rows.ref.current?.focusList());
  useLostFocus(switching.settled, () => rows.ref.current?.focusList(switching.settled?.id));

  const { column, places, history } = useFormSideColumn({
    api,
    record: importing.open ? null : opened.open,
    seesHistory: Boolean(audit),
    data,
    hint: 'Choose a parameter in the table to change it and its normal ranges.',
    hasCards: false,
  });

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
          {...rows}
          label="Tests"
          items={listed.map(one =>
            testRow(one, {
              heading: departmentName(departments, one.content.departmentCode) || 'No department',
              review: reviewOf.get(one.id),
              onActivate: canEditTests && canChange && !one.active ? () => switching.ask(one) : null,
            }),
          )}
          view={view}
          {...(importing.open && {
            selected: IMPORT,
            onSelect: id => opened.guard(() => opened.go(id)),
          })}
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
                      countOf: id => countShownTests(tests, id, reviewOf),
                      active: view.show,
                      onChange: show => look({ show }),
                    }
                  : undefined
              }
            />
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(canEditTests && canChange && opened.adding('Add test'))}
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
                    onImport={() => opened.ask(importing.choose)}
                  />
                )
              }
            />
          }
          nothingOpen={tests.length === 0 ? 'No tests yet' : 'Choose a test to see it (↑ ↓ moves)'}
          // While an imported file is open, the side column is narrow, to leave more space for the file's rows.
          slimSide={importing.open !== null}
          {...((importing.open || (opened.pane && !opened.isSeeking)) && (canEditTests || history?.open) && column)}
        >
          {importing.open ? (
            <OpenImportPane importing={importing} places={places} />
          ) : (
            opened.pane && (
              <OpenTest
                api={api}
                sources={sources}
                read={read}
                opened={opened}
                switching={switching}
                column={{ places, history }}
                startTab={open && opened.openId === open.id ? open.tab : undefined}
                seesCosts={seesCosts}
                canEditTests={canEditTests}
                canEditRules={canEditRules}
                ruleConditions={ruleConditions}
                onProblem={setProblem}
              />
            )
          )}
        </Mailbox>
      </ServerList>
      {opened.leaveQuestion}
      {switching.dialog}
    </Page>
  );
}
