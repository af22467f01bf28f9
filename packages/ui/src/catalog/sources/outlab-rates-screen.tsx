/*
 * Reads the outlabs, their costs and the catalogue from the server, joins them into one entry per
 * test, and shows these as a searchable list with the open test beside it. `OutlabRatesScreen`
 * owns the data and `OutlabRates` owns the view, the form for a new rate and the import. Changes
 * aren't written into the data on the page: they go to the server, and `reload` then brings in the
 * new state. An open import takes the place of the open test, both in the list's selection and in
 * the pane.
 */
import type { CatalogTest } from '@orvane/contracts';
import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Dialog, FilterPills, Loading, Mailbox, type MailboxItem, Notice, Page, Pill, PillMenu } from '@orvane/ui-kit';
import { useMemo, useState } from 'react';
import { currentLabDay } from '../../reading/lab-time-zone.ts';
import { ListFilters } from '../../records/list-filters.tsx';
import { type AdminData, useAdminData } from '../../records/use-admin-data.ts';
import { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { useSelectedOrFirstRecord } from '../../records/use-selected-or-first-record.ts';
import { count } from '../../words/count.ts';
import { ListFileMenu, ListFooter } from '../lists/list-file-menu.tsx';
import { OpenImportPane } from '../lists/open-import-pane.tsx';
import { type ListFormat, rateListOut } from '../lists/price-list.ts';
import { rateImport } from '../lists/rate-import.tsx';
import { useListImport } from '../lists/use-list-import.ts';
import { OutlabProfitComparison } from './outlab-profit-comparison.tsx';
import { OpenTest } from './outlab-test-pane.tsx';
import {
  listedOutlabTests,
  lowestCostText,
  type OutlabTest,
  outlabFilterOptions,
  PROBLEMS,
  profitOf,
  type RatesView,
  SORTS,
  testsOf,
} from './outlab-tests.ts';
import { RateForm } from './rate-form.tsx';
import { OUTLAB_KEY, type VendorChoice, vendorsIn } from './vendors.ts';

type OutlabRatesScreenProps = { api: Bridge; loggedInOffline: boolean };

/**
 * `outlabs` also holds those that run no test yet, and `catalog` goes to the form for a new rate,
 * where a test without any outlab can be chosen.
 */
type Rates = { tests: OutlabTest[]; outlabs: VendorChoice[]; catalog: CatalogTest[] };

/**
 * Reads in two rounds, because the costs are asked for by outlab and the outlabs are known only
 * after the first round. If one request fails, the whole read fails, so a list with some outlabs
 * missing is never shown as complete.
 */
async function readRates(api: Bridge): Promise<Rates> {
  const [setup, catalog] = await Promise.all([api.getInvoicingSetup(), api.listCatalogTests()]);
  // Retired outlabs are left out here, so their costs are neither read nor listed.
  const outlabs = vendorsIn(setup, OUTLAB_KEY);
  const byOutlab = await Promise.all(outlabs.map(async outlab => ({ outlab, costs: await api.vendorTestCosts(outlab.id) })));
  return { tests: testsOf(byOutlab, catalog), outlabs, catalog };
}

/** The screen that shows what each outside lab charges for a test, and what the user's own lab earns with the test. */
export function OutlabRatesScreen({ api, loggedInOffline }: OutlabRatesScreenProps) {
  // The order of the cases below matters: being offline is explained before any failed read, and
  // `outlabs` may be looked at only once the data isn't null.
  const read = useAdminData(null, loggedInOffline, () => readRates(api), PROBLEMS);
  return (
    <Page title="Outlab rates">
      {loggedInOffline ? (
        <Notice tone="problem">
          The outlabs’ rates are kept on the server. You logged in offline, so log out and log in online to see them.
        </Notice>
      ) : read.problem !== null ? (
        <Notice tone="problem">The outlabs and their rates could not be read. Check the connection and refresh.</Notice>
      ) : read.data === null ? (
        <Loading from="server" onRetry={read.reload} />
      ) : read.data.outlabs.length === 0 ? (
        <Notice>The lab has no outlab yet. Add one in Finance › Vendors under the Outlab category.</Notice>
      ) : (
        <OutlabRates api={api} rates={read.data} reload={read.reload} />
      )}
    </Page>
  );
}

/** Used in place of a test's id while an imported file is shown instead of a test. */
const IMPORT = 'import';

/** The maximum number of outside labs with a filter button of their own. The others are in a menu. */
const PILLS = 2;

type OutlabRatesProps = { api: Bridge; rates: Rates; reload: AdminData<Rates>['reload'] };

function OutlabRates({ api, rates: { tests, outlabs, catalog }, reload }: OutlabRatesProps) {
  // The form for a new rate also uses `outlabId`, so it starts at the outlab to which the list is
  // filtered.
  const [view, setView] = useState<RatesView>({ words: '', order: 'code', outlabId: null });
  const listed = listedOutlabTests(tests, view);
  // Decides which test opens during a search, not how the list is sorted. A test whose short code
  // is exactly the search text goes first here, while `listed` keeps the order that the user
  // chose.
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ shortCode, testName }) => [shortCode, testName]);
  const { open, choose, stayAt, onSearch } = useSelectedOrFirstRecord(tests, closestFirst, view.words, listed);
  // Search, sorting and the outlab filter go through here, so that the view and the selection
  // change together.
  function look(change: Partial<RatesView>) {
    // Merges into the latest view, so that two changes in quick succession don't undo each other.
    setView(before => ({ ...before, ...change }));
    onSearch();
  }
  /** Null while the form for a new rate is closed. `testId` is null if the form was opened without choosing a test first. */
  const [rateFor, setRateFor] = useState<{ testId: string | null } | null>(null);

  const [problem, setProblem] = useState<string | null>(null);
  // Keeps the same object between renders as long as `api` stays the same.
  const list = useMemo(() => rateImport(api), [api]);
  const importing = useListImport({
    api,
    list,
    problems: PROBLEMS,
    onProblem: setProblem,
    onApplied: reload,
  });
  // Exports the tests of all outlabs in use, whatever the search or filter hides, and reads them
  // again first so that the file doesn't hold rates from when the screen was opened.
  const saveRates = (format: ListFormat) =>
    importing.save(async () => {
      const now = await readRates(api);
      // Makes one line for each pair of test and outlab: a test at three outlabs gives three
      // lines. The source is spread last, so its value wins if both have a field of the same name.
      const lines = now.tests.flatMap(({ sources, ...test }) => sources.map(source => ({ ...test, ...source })));
      return rateListOut(lines, format, currentLabDay());
    });

  /** Reloads the rates after a change, and removes the error message of an earlier import or export. */
  function followChange() {
    setProblem(null);
    reload();
  }

  // The first two options become buttons and the rest go into the menu; of five, three are in the
  // menu. Both set the same `outlabId`, so choosing in one replaces the choice in the other.
  const options = outlabFilterOptions(outlabs, tests);
  // `places` are the slots that the import or the profit figures fill. `column` is handed to the
  // list below only while an import or a test is open, so there is no empty side column.
  const { column, places } = useFormSideColumn({ api, record: null, seesHistory: false, data: null, hasCards: false });
  return (
    <div className="flex h-full flex-col">
      {problem && (
        <div className="p-3">
          <Notice tone="problem">{problem}</Notice>
        </div>
      )}
      <div className="min-h-0 flex-1">
        <Mailbox
          label="Outlab tests"
          narrow
          slimSide
          items={listed.map(rowOf)}
          view={view}
          selected={importing.open ? IMPORT : (open?.id ?? null)}
          onSelect={id => {
            // The import has to close first. While it is open it goes before any test, so the
            // chosen test would stay hidden behind it.
            importing.close();
            choose(id);
          }}
          toolbar={
            <ListFilters
              label="Search outlab tests"
              placeholder="Search by name or short code"
              words={view.words}
              onWords={words => look({ words })}
            >
              <div className="flex flex-wrap gap-1.5">
                <FilterPills
                  label="Outlab"
                  size="sm"
                  items={options.slice(0, PILLS)}
                  active={view.outlabId}
                  onChange={outlabId => look({ outlabId })}
                />
                <PillMenu
                  label="More outlabs"
                  text="More outlabs"
                  size="sm"
                  sections={[
                    {
                      label: 'Outlab',
                      options: options.slice(PILLS),
                      active: view.outlabId,
                      onChange: outlabId => look({ outlabId }),
                    },
                  ]}
                />
              </div>
            </ListFilters>
          }
          sort={{ value: view.order, options: SORTS, onChange: order => look({ order }) }}
          add={{ label: 'New rate', onAdd: () => setRateFor({ testId: null }), place: 'list' }}
          empty={tests.length === 0 ? 'No test runs at an outlab yet. Add one with New rate.' : 'No outlab test matches.'}
          footer={
            <ListFooter
              count={`${count(listed.length, 'test', 'tests')} at ${count(outlabs.length, 'outlab', 'outlabs')}`}
              menu={<ListFileMenu label="Rate list" onExport={saveRates} onImport={importing.choose} canImport />}
            />
          }
          nothingOpen="Choose a test to see its outlabs (↑ ↓ moves)"
          {...((importing.open || open) && column)}
        >
          {importing.open ? (
            <OpenImportPane importing={importing} places={places} />
          ) : (
            open && (
              <OpenTest key={open.id} test={open}>
                <OutlabProfitComparison
                  api={api}
                  test={open}
                  onMoved={followChange}
                  onNewRate={() => setRateFor({ testId: open.id })}
                  side={places.side}
                  stepsSide={places.saveSide}
                />
              </OpenTest>
            )
          )}
        </Mailbox>
      </div>
      <Dialog open={rateFor !== null} title={rateFor?.testId ? 'New outlab rate' : 'New rate'} onClose={() => setRateFor(null)}>
        {rateFor && (
          <RateForm
            api={api}
            testId={rateFor.testId}
            outlabId={view.outlabId}
            catalog={catalog}
            outlabs={outlabs}
            onAdded={testId => {
              // The user may have opened the form for another rate during the save. That form must stay open.
              setRateFor(now => (now === rateFor ? null : now));
              // Shows the new rate even if a search hides its test. Otherwise, the user could think that the rate wasn't saved.
              stayAt(testId);
              followChange();
            }}
            onCancel={() => setRateFor(null)}
          />
        )}
      </Dialog>
    </div>
  );
}

/**
 * Builds a test's row in the list. `label` repeats the title as plain text, since the title itself
 * is markup.
 */
function rowOf(test: OutlabTest): MailboxItem {
  const { id, shortCode, testName, sources } = test;
  // One outlab with a loss is enough, even if the test doesn't run there by default. An unknown
  // profit counts as 0, so profits of 500, null and −1 paise mark the test, while 500 and null
  // don't.
  const loses = sources.some(source => (profitOf(test, source) ?? 0) < 0);
  return {
    id,
    label: `${shortCode} ${testName}`,
    title: (
      <>
        <span className="font-mono">{shortCode}</span> {testName}
      </>
    ),
    aside: <span title="Outlabs that run it">{sources.length}</span>,
    detail: lowestCostText(test),
    status: loses ? <Pill tone="critical">Loses</Pill> : undefined,
  };
}
