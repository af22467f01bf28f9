/*
 * Shows the packages as a searchable list with an editor beside it, and switches packages on and
 * off. Tests and packages are loaded together; the view filters and sorts them, the selection hook
 * decides which package is open, and the editor gets that one. A switch reads the server's record,
 * sends it back with the new state and then reloads the list. Problems and the offer to undo
 * appear above the list. After an offline login there is just a notice.
 */
import type { CatalogTest, Package } from '@orvane/contracts';
import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Mailbox, type MailboxItem, Notice, Page, Pill, UndoNotice } from '@orvane/ui-kit';
import { useState } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { EyeIcon } from '../../look/action-icons.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { HistoryButton } from '../../records/record-history.tsx';
import { ServerList } from '../../records/server-list.tsx';
import { useActiveSwitch } from '../../records/use-active-switch.ts';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { runOneAfterAnother } from '../../saving/run-one-after-another.ts';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';
import { priceText } from '../price-text.ts';
import { PackageEditor } from './package-editor.tsx';
import { readPackage } from './package-form.ts';
import { firstCodes, listedPackages, type PackagesView, SHOW_ITEMS, SORTS } from './package-list.ts';

const NEEDS_CONNECTION = 'Packages need a connection to the server.';

export type PackagesScreenProps = {
  api: Bridge;
  loggedInOffline: boolean;
  shell: ShellLink;
  seesCosts: boolean;
  /** Loads the history of a package. Null or missing if the user may not see histories. */
  audit?: Pick<Bridge, 'listAudit'> | null;
};

/** The screen for packages, which are groups of tests sold at one price. */
export function PackagesScreen(props: PackagesScreenProps) {
  // The check sits in a component of its own, so that after an offline login none of the hooks in
  // Packages run and no request is started.
  if (!props.loggedInOffline) return <Packages {...props} />;
  return (
    <Page title="Packages">
      <Notice tone="problem">
        {NEEDS_CONNECTION} You logged in offline, so they can’t be shown or changed: log out and log in online.
      </Notice>
    </Page>
  );
}

/**
 * Both requests run at the same time, and if one fails the whole read fails. The rows need both,
 * since a package holds just the ids of its tests.
 */
async function readPackages(api: Bridge) {
  const [tests, packages] = await Promise.all([api.listCatalogTests(), api.listPackages()]);
  return { tests, packages };
}

/**
 * Sends the whole record, so it has to be fresh. The read happens inside the queued step, after an
 * earlier step for the same id has finished. Read before that, a price just changed from 1000 to
 * 1234 would be set back to 1000. Other packages have other ids and don't wait.
 */
const switchPackage = (api: Bridge, id: string, active: boolean) =>
  runOneAfterAnother(id, async () => api.savePackage({ ...(await readPackage(api, id)), active }));

function Packages({ api, shell, seesCosts, audit }: PackagesScreenProps) {
  const read = useAdminData(shell, false, () => readPackages(api), TESTS_PROBLEMS);
  const { data, canChange, reload, noteFailure } = read;
  // There is no data until the first load succeeds, and empty lists let the hooks below run in the
  // same order from the first render on.
  const { tests, packages } = data ?? { tests: [], packages: [] };

  const [view, setView] = useState<PackagesView>({ show: null, words: '', order: 'code' });
  // Changes one part of the view and keeps the rest, so typing in the search doesn't reset the
  // filter or the sort order.
  const look = (change: Partial<PackagesView>) => setView(before => ({ ...before, ...change }));
  const listed = listedPackages(packages, view);

  // This order is for the selection hook alone. The rows on screen keep the chosen sort, even if a
  // package whose code is exactly the typed text stands further down.
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ shortCode, name }) => [shortCode, name]);
  const records = useListSelectionAndForm({ shell, all: packages, listed: closestFirst, search: view.words, reload });
  const { open, pane } = records;

  const [problem, setProblem] = useState<string | null>(null);
  const switching = useActiveSwitch({
    send: (id, active) => switchPackage(api, id, active),
    reload,
    noteFailure,
    onProblem: setProblem,
    problems: TESTS_PROBLEMS,
  });
  // Serves both the action in a row and the switch in the editor. Just the wanted state comes from
  // the record on screen; switchPackage reads the other fields again.
  function turn({ id, active }: Package) {
    // The package stays open, although the list may no longer show it after this change. Otherwise the next package would open,
    // and a second click would change that one.
    records.stay();
    switching.run(id, !active, active);
  }
  // The Activate button disappears once its package is active, and the keyboard focus with it. The
  // focus then goes to the list, at the package that was switched.
  useLostFocus(switching.settled, () => records.rows.ref.current?.focusList(switching.settled?.id));

  const { column, places, history } = useFormSideColumn({ api, record: open, seesHistory: Boolean(audit), data });

  return (
    <Page title="Packages">
      <ServerList
        read={read}
        loggedInOffline={false}
        what="Packages"
        notices={
          <>
            {problem && <Notice tone="problem">{problem}</Notice>}
            {switching.undo && (
              <UndoNotice text="Package deactivated." onUndo={switching.undo.run} onDismiss={switching.undo.dismiss} />
            )}
          </>
        }
      >
        <Mailbox
          {...records.rows}
          label="Packages"
          narrow
          items={listed.map(one => rowOf(one, tests, canChange && !one.active ? () => turn(one) : null))}
          view={view}
          toolbar={
            <ListFilters
              label="Search packages"
              placeholder="Search by name or short code"
              words={view.words}
              onWords={words => look({ words })}
              show={{
                items: SHOW_ITEMS,
                // Counts over all packages and not over the listed ones, so the number doesn't
                // change while someone searches.
                countOf: () => packages.filter(({ active }) => !active).length,
                active: view.show,
                onChange: show => look({ show }),
              }}
            />
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          {...(canChange && records.adding('New package'))}
          empty={
            packages.length === 0 ? 'No packages yet. Make one from your tests with New package.' : 'None of your packages match.'
          }
          footer={count(listed.length, 'package', 'packages')}
          nothingOpen={packages.length === 0 ? 'No packages yet' : 'Choose a package to see it (↑ ↓ moves)'}
          {...(pane && column)}
        >
          {pane && (
            <PackageEditor
              key={pane}
              {...records.formOf(reload)}
              pkg={open ?? undefined}
              tests={tests}
              packages={packages}
              api={api}
              canChange={canChange}
              seesCosts={seesCosts}
              onFailure={noteFailure}
              onSwitchActive={open ? () => turn(open) : undefined}
              onCancel={() => records.go(null)}
              {...places}
              cardSteps={history && <HistoryButton {...history} />}
            />
          )}
        </Mailbox>
      </ServerList>
      {records.leaveQuestion}
    </Page>
  );
}

/**
 * Builds one row of the list. Without onActivate the row gets no action at all, which is the case
 * for active packages and for users who can't make changes.
 */
function rowOf(pkg: Package, tests: readonly CatalogTest[], onActivate: (() => void) | null): MailboxItem {
  const { id, shortCode, name, pricePaise, testIds, active } = pkg;
  // True if a test is deactivated or no longer in the catalog. The pill for it appears on active
  // packages; a deactivated one says just that.
  const lacksTest = !testIds.every(id => tests.some(test => test.id === id && test.active));
  return {
    id,
    label: `${shortCode} ${name}`,
    title: (
      <>
        <span className="font-mono">{shortCode}</span> {name}
      </>
    ),
    aside: priceText(pricePaise),
    detail: joinWithDots(count(testIds.length, 'test', 'tests'), firstCodes(pkg, tests)),
    muted: !active,
    status: active ? lacksTest && <Pill tone="soon">Test off</Pill> : <Pill>Deactivated</Pill>,
    ...(onActivate && { actions: [{ label: 'Activate', icon: <EyeIcon />, onSelect: onActivate }] }),
  };
}
