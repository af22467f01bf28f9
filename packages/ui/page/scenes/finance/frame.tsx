/*
 * Checks that a ledger can place its buttons and figures elsewhere on the page. The ledger puts
 * them in slot components, and the day book around it offers the places through two providers. The
 * same ledger is also shown without those providers. Both scenes use the same lines, the same
 * export table and the same answers for printing and saving.
 */
import type { TabularReport } from '@orvane/contracts';
import { Button, DataTable, mainButton, Page, sideButton } from '@orvane/ui-kit';
import { ExportBar } from '../../../src/finance/export-bar.tsx';
import { credit, debit } from '../../../src/finance/money-cells.tsx';
import { FigureTiles, SideColumn, SideColumnLayout, SideFacts, SideFigure } from '../../../src/finance/side-column.tsx';
import { tableMeta } from '../../../src/finance/table-meta.ts';
import {
  InPageActions,
  InSide,
  PageActionsProvider,
  SideSlotsProvider,
  usePageActions,
  useSideSlots,
} from '../../../src/look/page-slots.tsx';
import { formatRupees } from '../../../src/words/money-text.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const PERIOD = { from: '2026-11-01', to: '2026-11-10' };
/**
 * Amounts are in paise, and each line fills one side and leaves the other at 0. The refund taken
 * back is a negative amount going out, so it adds to the result: 845,000 - 20,000 + 35,000 =
 * 860,000, or ₹8,600. The side figure in the ledger is typed in separately and has to be kept
 * equal to this.
 */
const LINES = [
  { id: '1', details: 'Sales · 12 invoices', minusPaise: 0, plusPaise: 845_000 },
  { id: '2', details: 'Tea and snacks', minusPaise: 20_000, plusPaise: 0 },
  { id: '3', details: 'A refund taken back', minusPaise: -35_000, plusPaise: 0 },
];

/**
 * Passed to the export bars as a function, so they can build the table when they need it.
 */
const report = (): TabularReport => {
  const { generatedAt, generatedBy, period = '' } = tableMeta(PERIOD, 'Asia/Kolkata');
  // The const assertion keeps 'left' from widening to a plain string, which the report type
  // wouldn't accept.
  const columns = [{ label: 'Details', align: 'left' as const, weight: 1 }];
  // Every row needs as many cells as there are columns, here one. A new column needs a new cell in
  // each row.
  const sections = [{ heading: null, columns, rows: LINES.map(line => [line.details]), totals: null }];
  return { title: 'Day book', subtitle: period, generatedAt, generatedBy, letterhead: true, sections };
};

/** A ledger that shows its figures and buttons elsewhere on the page, in the places that the page's layout offers. */
function Ledger({ api }: Pick<SceneLinks, 'api'>) {
  // The figures are fixed but agree with each other: billed 4,500,000 less paid 3,265,500 leaves
  // 1,234,500 owed. The side facts include a 0 and a null, two values that are easily confused.
  // The export bar appears twice, once for the page's actions and once, as a column, for the foot
  // of the side column.
  return (
    <div className="grid gap-3">
      <FigureTiles
        label="Account"
        figures={[
          { label: 'Owed now', value: formatRupees(1_234_500), tone: 'late' },
          { label: 'Billed', value: formatRupees(4_500_000) },
          { label: 'Paid', value: formatRupees(3_265_500), tone: 'ok' },
          { label: 'Not invoiced yet', value: formatRupees(0), detail: 'since 1 Nov' },
        ]}
      />
      <DataTable
        label="Day book"
        columns={[
          { key: 'details', header: 'Details', cell: line => line.details },
          { key: 'debit', header: 'Debit · out', align: 'end', tint: 'out', cell: line => debit(line.minusPaise) },
          { key: 'credit', header: 'Credit · in', align: 'end', tint: 'in', cell: line => credit(line.plusPaise) },
        ]}
        rows={LINES}
        rowKey={line => line.id}
        fill={false}
      />
      <InPageActions>
        <ExportBar api={api} table={report} period={PERIOD} />
      </InPageActions>
      <InSide part="figures">
        <SideFigure label="Result for these days" value={formatRupees(860_000)} note="after expenses" />
        <SideFacts
          label="Shown apart"
          facts={[
            { term: 'Clients owe', value: formatRupees(90_000) },
            { term: 'Late entries', value: 0 },
            { term: 'Closed by', value: null },
          ]}
        />
      </InSide>
      <InSide part="foot">
        <ExportBar api={api} table={report} period={PERIOD} layout="column" />
      </InSide>
    </div>
  );
}

/**
 * Offers the places that the ledger fills. Its hooks must run here, above the providers, because
 * the holder and the refs belong to the layout while the matching node and parts go down to the
 * ledger through context.
 */
function DayBook({ api }: SceneLinks) {
  const actions = usePageActions();
  // Both refs have to be attached to an element. The figures go into the side column itself, and
  // the foot is the empty div above the two buttons.
  const { figuresRef, footRef, parts } = useSideSlots();
  // The ledger must stay inside both providers. Outside them it would keep its buttons and figures
  // to itself, as in the last scene.
  return (
    <Page title="Day book" actions={actions.holder}>
      <PageActionsProvider value={actions.node}>
        <SideSlotsProvider value={parts}>
          <SideColumnLayout
            side={
              <SideColumn
                label="Day book summary"
                childrenRef={figuresRef}
                steps={
                  <>
                    <div ref={footRef} />
                    <Button className={sideButton}>Close month…</Button>
                    <Button className={mainButton}>Add expense</Button>
                  </>
                }
              />
            }
          >
            <Ledger api={api} />
          </SideColumnLayout>
        </SideSlotsProvider>
      </PageActionsProvider>
    </Page>
  );
}

/**
 * The PDF is saved but the spreadsheet isn't, so both results of a save can be seen.
 */
const answers: Scene['answers'] = {
  printTable: { outcome: 'opened' },
  exportTablePdf: { saved: true },
  exportTableXlsx: { saved: false },
};

export const InItsFrame: Scene = { whole: true, answers, shows: DayBook };
/** Without that layout, the buttons and figures are shown in the ledger itself. */
export const WithoutFrame: Scene = { answers, shows: Ledger };
