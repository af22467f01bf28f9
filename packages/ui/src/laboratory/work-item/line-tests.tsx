import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import { Button, classes, DataTable, Notice, Pill, RowMenu, type TableColumn } from '@orvane/ui-kit';
import { useState } from 'react';
import { FlagBanner } from '../../flags/flag-banner.tsx';
import { useOpenFlags } from '../../flags/use-record-flags.ts';
import { addIds, type Ids, NO_IDS, removeId } from '../id-sets.ts';
import { lateShort, lateText, sloText } from '../lab-text.ts';
import { StatMark } from '../stat-mark.tsx';
import { groupBySample } from '../worklist/lab-board.ts';
import { WhyLate } from './invoice-tests-history.tsx';
import {
  collectedWords,
  dayOfTest,
  hideWithdrawnValues,
  labelUnreleased,
  type PreviousValues,
  resultOf,
  type ShortResult,
  sharedDay,
  stageCounts,
  tableStatus,
  valuesOf,
} from './test-results.ts';
import { REPORT_COLUMNS, ReportValues, TestValues } from './test-values.tsx';
import type { TestViews } from './test-views.ts';
import { type TestMenuActionsBridge, useTestMenuActions } from './use-test-menu-actions.tsx';
import type { LinePowers } from './work-item-powers.ts';

/** The actions that the table of tests offers. An action is missing if the user may not take it. */
export type TestSteps = {
  /** Opens the screen for typing the invoice's results, starting at the given test. */
  enter?: ((labTestId: string) => void) | undefined;
  /** Opens the page for typing this test's results for every patient. */
  run?: ((testId: string) => void) | undefined;
  revise?: ((labTestId: string) => void) | undefined;
  /** Records the samples of these tests as collected now. */
  collect?: ((labTestIds: string[]) => void) | undefined;
  /**
   * Opens the panel for collecting and rejecting samples, and for undoing a collection. If `chosenTestIds` is given, only the
   * samples of these tests are ticked at first.
   */
  collectMore?: ((how?: { start?: 'reject'; chosenTestIds?: string[] }) => void) | undefined;
  /** True while a sample is being recorded as collected. */
  collecting?: boolean;
};

type LineTestsProps = {
  api: TestMenuActionsBridge;
  line: WorkInvoiceLine;
  timeZone: string;
  powers: LinePowers;
  views: TestViews;
  steps?: TestSteps;
  /** The ids of tests whose samples are missing or taken later. The focus isn't moved to the buttons that record these samples. */
  leftOut?: Ids;
  /** Called after each successful change in the table. */
  onChanged: () => void;
  /** True if the table is part of a report. All values are then shown, and no actions are offered. */
  valuesOpen?: boolean;
  /** The patient's earlier values, shown beside those of a report. */
  previous?: PreviousValues | undefined;
  /**
   * Whether the user speaks to patients. By default, true if the table is part of a report. Summaries such as "All normal" then say if
   * a test isn't released yet. Values that were sent back, or whose test was marked as not done, are hidden.
   */
  speaksToPatients?: boolean;
};

const LOOKS: Readonly<Record<ShortResult['look'], string>> = {
  flagged: 'font-semibold text-warn',
  ok: 'text-ok',
  quiet: 'text-muted',
  plain: '',
};

const idOf = ({ labTestId }: LineTest) => labTestId;

/** The table of an invoice's tests, grouped by sample. Each row shows a test's state, its values in short and its next step. */
export function LineTests({
  api,
  line,
  timeZone,
  powers,
  views,
  steps = {},
  leftOut = NO_IDS,
  onChanged,
  valuesOpen = false,
  previous,
  speaksToPatients = valuesOpen,
}: LineTestsProps) {
  const [open, setOpen] = useState<Ids>(() => (valuesOpen ? addIds(NO_IDS, ...line.tests.map(idOf)) : NO_IDS));
  const actions = useTestMenuActions({ api, timeZone, powers, onRun: steps.run, onChanged });
  const { flags } = useOpenFlags(views.size > 0);
  const flagged = new Set(flags.map(({ aggregateId }) => aggregateId));

  const samples = new Map(groupBySample(speaksToPatients ? line.tests.map(hideWithdrawnValues) : line.tests));
  const rows = [...samples.values()].flat();
  const sampleOf = new Map([...samples].flatMap(([sample, tests]) => tests.map(test => [test, sample])));
  const shared = sharedDay(rows, previous);
  const viewOf = ({ labTestId }: LineTest) => views.get(labTestId);

  /**
   * Returns the name of the loaded test. If the test isn't loaded, returns the billed item's name, or the test's short code if
   * the item has several tests.
   */
  function nameOf(test: LineTest): string {
    const item = line.items.find(({ tests }) => tests.some(({ labTestId }) => labTestId === test.labTestId));
    return viewOf(test)?.test.name ?? (item?.tests.length === 1 ? item.name : test.shortCode);
  }

  function detailOf(test: LineTest) {
    const view = viewOf(test);
    const moveProblem = actions.moveProblem(test);
    const hasFlags = view?.recordIds.some(id => flagged.has(id)) ?? false;
    const whyLate = view?.state.sloBreachReasons ?? [];
    const showsValues = open.has(test.labTestId) && valuesOf(test).length > 0;
    if (!moveProblem && !hasFlags && whyLate.length === 0 && !showsValues) return null;
    return (
      <div className="grid gap-2">
        {moveProblem && <Notice tone="problem">{moveProblem}</Notice>}
        {view && hasFlags && <FlagBanner ids={view.recordIds} timeZone={timeZone} />}
        <WhyLate reasons={whyLate} />
        {showsValues &&
          (valuesOpen ? (
            <ReportValues test={test} view={view} previous={previous} sharedDay={shared} />
          ) : (
            <TestValues test={test} view={view} />
          ))}
      </div>
    );
  }

  const testColumn: TableColumn<LineTest> = {
    key: 'test',
    header: 'Test',
    wrap: true,
    text: nameOf,
    cell: test => (
      <>
        <b className="font-semibold">{test.shortCode}</b> {nameOf(test)}{' '}
        {!valuesOpen && <StatMark priority={viewOf(test)?.priority} stage={test.stage} />}
        {!valuesOpen && (
          <div className="flex flex-wrap items-center gap-x-1.5 text-small text-muted">Runs on {actions.runsOn(test)}</div>
        )}
      </>
    ),
  };
  const resultWords = (test: LineTest) => {
    const result = resultOf(test, viewOf(test));
    if (!result) return null;
    const { words, look } = speaksToPatients ? labelUnreleased(test, result) : result;
    return { words, look: LOOKS[look] };
  };

  const benchColumns: TableColumn<LineTest>[] = [
    testColumn,
    {
      key: 'status',
      header: 'Status',
      width: '8.5rem',
      wrap: true,
      noTitle: true,
      cell: test => <Status test={test} views={views} />,
    },
    {
      key: 'result',
      header: 'Result',
      width: '7.75rem',
      wrap: true,
      cell: test => {
        const result = resultWords(test);
        if (!result) return '—';
        const isOpen = open.has(test.labTestId);
        return (
          // The negative margin lets the text extend into the space before the row's buttons. A value such as "4.58 µIU/mL High"
          // then fits on one line.
          <button
            type="button"
            aria-expanded={isOpen}
            aria-label={`${test.shortCode} values: ${result.words}`}
            onClick={() => setOpen(ids => (isOpen ? removeId(ids, test.labTestId) : addIds(ids, test.labTestId)))}
            className={classes('-mr-4.5 text-start underline-offset-3 hover:underline', result.look)}
          >
            <span aria-hidden="true">{isOpen ? '▾' : '▸'}</span> {result.words}
          </button>
        );
      },
    },
  ];
  const reportColumns: TableColumn<LineTest>[] = [
    testColumn,
    {
      key: 'result',
      header: 'Result',
      width: REPORT_COLUMNS.result,
      wrap: true,
      cell: test => {
        // If the test has a single value, this cell stays empty, because the value is shown below the row.
        if (valuesOf(test).length === 1) return null;
        const result = resultWords(test);
        return result ? <span className={result.look}>{result.words}</span> : '—';
      },
    },
  ];
  if (previous) {
    reportColumns.push({
      key: 'previous',
      header: shared === null ? 'Previous' : `Previous · ${shared}`,
      width: REPORT_COLUMNS.previous,
      cell: test => shared === null && <span className="text-tiny text-muted">{dayOfTest(test, previous)}</span>,
    });
  }

  return (
    <section aria-label={`Line ${line.dayNumber}`} className="grid gap-2">
      <p className="text-small text-muted">{stageCounts(line.tests)}</p>
      <DataTable
        label="Tests"
        columns={valuesOpen ? reportColumns : benchColumns}
        rows={rows}
        rowKey={idOf}
        rowLabel={({ shortCode }) => `${shortCode} test`}
        groupBy={test => sampleOf.get(test) ?? ''}
        groupRowLabel={sample => `${sample} sample`}
        groupLabel={sample => (
          <SampleBand
            sample={sample}
            tests={samples.get(sample) ?? []}
            collected={collectedWords(samples.get(sample) ?? [], views, line, timeZone)}
            steps={steps}
            leftOut={leftOut}
          />
        )}
        rowDetail={detailOf}
        {...(!valuesOpen && {
          actionsWidth: '9rem',
          actions: (test: LineTest) => (
            <NextSteps test={test} steps={steps} onChooseChain={actions.chooseChain} menu={actions.moreFor(test, viewOf(test))} />
          ),
        })}
        pageSize={0}
        fill={false}
        plain
      />
      {actions.dialog}
    </section>
  );
}

/** The state of a test and, while the test is still open, how late it is. */
function Status({ test, views }: { test: LineTest; views: TestViews }) {
  const { stage, slo, split, labTestId } = test;
  const { words, tone } = tableStatus(test, views.get(labTestId));
  const isOpen = stage !== 'released' && stage !== 'not-done';
  const late = slo.status === 'breached' ? -slo.minutesLeft : 0;
  return (
    <span className="flex flex-wrap items-center gap-1">
      {split ? <span className="font-semibold text-warn">Worked on two computers</span> : <Pill tone={tone}>{words}</Pill>}
      {isOpen && late > 0 && (
        <span title={lateText(late)}>
          <Pill tone="late">{lateShort(late)}</Pill>
        </span>
      )}
      {isOpen && slo.status === 'slo-at-risk' && <span className="text-small text-warn">{sloText(slo)}</span>}
    </span>
  );
}

type SampleBandProps = { sample: string; tests: readonly LineTest[]; collected: string; steps: TestSteps; leftOut: Ids };

/**
 * The heading above the tests of one sample. Shows whether the sample was collected, and has a button to record the collection.
 */
function SampleBand({ sample, tests, collected, steps, leftOut }: SampleBandProps) {
  const { collect, collectMore, collecting = false } = steps;
  const waiting = tests.filter(({ stage, split }) => stage === 'waiting' && !split);
  const isLeftOut = waiting.every(({ labTestId }) => leftOut.has(labTestId));
  const more = collectMore
    ? [
        waiting.length > 0 && {
          label: 'Collect with another person or time…',
          onSelect: () => collectMore(isLeftOut ? { chosenTestIds: waiting.map(idOf) } : {}),
        },
        tests.some(({ stage }) => stage !== 'waiting') && {
          label: 'Reject or undo a sample…',
          onSelect: () => collectMore({ start: 'reject' }),
        },
      ].filter(item => item !== false)
    : [];
  return (
    <span className="flex flex-wrap items-center gap-2">
      <span className="min-w-0 flex-1 wrap-anywhere">
        {sample} · <span className="font-normal text-muted">{collected}</span>
      </span>
      {waiting.length > 0 && collect && (
        <Button
          data-next-step={isLeftOut ? undefined : 'collect'}
          size="xs"
          aria-label={`Collect ${sample}`}
          disabled={collecting}
          onClick={() => collect(waiting.map(idOf))}
        >
          Collect
        </Button>
      )}
      {more.length > 0 && <RowMenu label={`More for the ${sample} sample`} items={more} />}
    </span>
  );
}

type NextStepsProps = {
  test: LineTest;
  steps: TestSteps;
  onChooseChain: ((test: LineTest) => void) | undefined;
  menu: Parameters<typeof RowMenu>[0]['items'];
};

function NextSteps({ test, steps: { enter, revise }, onChooseChain, menu }: NextStepsProps) {
  const { labTestId, shortCode, stage, split, filled } = test;
  return (
    <span className="flex items-center justify-end gap-1">
      {split && onChooseChain && (
        <Button size="xs" onClick={() => onChooseChain(test)}>
          Choose which stands
        </Button>
      )}
      {!split && enter && (stage === 'collected' || stage === 'in-progress') && (
        <Button
          data-next-step={filled ? 'filled' : 'fill'}
          data-by-heart=""
          size="xs"
          variant="primary"
          onClick={() => enter(labTestId)}
        >
          {stage === 'collected' ? 'Enter results' : 'Continue'}
        </Button>
      )}
      {/* A submitted test can be opened again. If the lab no longer requires approval, submitting the test again releases it. */}
      {!split && enter && stage === 'submitted' && (
        <Button size="xs" onClick={() => enter(labTestId)}>
          Continue
        </Button>
      )}
      {!split && revise && stage === 'released' && (
        <Button size="xs" className="min-w-0" onClick={() => revise(labTestId)}>
          <span className="truncate">Revise {shortCode}</span>
        </Button>
      )}
      {menu.length > 0 && <RowMenu label={`More for ${shortCode}`} items={menu} />}
    </span>
  );
}
