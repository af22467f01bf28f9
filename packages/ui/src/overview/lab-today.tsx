/*
 * Reads two blocks from the server and draws them as four tiles for today and a sales chart with
 * buttons under it. The two reads are separate, so one part can show its figures while the other
 * is still loading or has failed. They meet in one place: the day that the chart was read for
 * decides which collection statement opens, both from the "Collected" tile and from the button
 * under the chart.
 */
import { sum } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button } from '@orvane/ui-kit';
import { useRef } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { count } from '../words/count.ts';
import { joinWithDots } from '../words/join-with-dots.ts';
import { formatRupees } from '../words/money-text.ts';
import { Block, FigureRow, StatSection } from './block.tsx';
import { type ChartMemory, type LabFigures, readChart, readFigures, type SalesDays } from './lab-figures.ts';
import { entryGroup } from './needs.ts';
import { SalesChart } from './sales-chart.tsx';
import { useBlock } from './use-block.ts';

type LabTodayProps = { api: Bridge; shell: ShellLink; now: () => Date };

/** Today's figures for the whole lab, shown to users who may read the finance reports. */
export function LabToday({ api, shell, now }: LabTodayProps) {
  // The ref keeps the same object between renders. `readChart` writes the sales of the earlier 13
  // days into it, so a reload on the same day requests one day instead of 14. Passing a new object
  // on each render would lose that saving.
  const memory = useRef<{ held: ChartMemory | null }>({ held: null });
  const figures = useBlock(() => readFigures(api, now()), shell, { onSync: false });
  const chart = useBlock(() => readChart(api, now(), memory.current), shell, { onSync: false });
  // Stays undefined until the chart has loaded, even if the figures are already there, because the
  // day comes from the chart's data. Until then the "Collected" tile gets no action and the button
  // isn't drawn.
  const openStatement = chart.data && shell.canOpenTarget('collection') ? statementOpener(shell, chart.data) : undefined;
  return (
    <>
      <StatSection title="The whole lab today" block={figures} from="server" room="min-h-55">
        {read => <Tiles {...read} shell={shell} onOpenStatement={openStatement} />}
      </StatSection>
      <Block title="Sales, last 14 days" block={chart} from="server" room="min-h-52">
        {read => (
          <>
            <SalesChart {...read} />
            <div className="-ml-1.5 flex gap-2">
              {shell.canOpenEntry('money', 'day-book') && (
                <Button variant="text" size="sm" onClick={() => shell.openEntry('money', 'day-book')}>
                  Day book
                </Button>
              )}
              {openStatement && (
                <Button variant="text" size="sm" onClick={openStatement}>
                  Collection statement
                </Button>
              )}
            </div>
          </>
        )}
      </Block>
    </>
  );
}

/**
 * The day is the one that the chart was read for, not the clock's day at the click. If the page
 * stays open past midnight, the statement still matches the chart on the screen.
 */
const statementOpener =
  (shell: ShellLink, { today }: SalesDays) =>
  () =>
    shell.openTarget({ kind: 'collection', day: today });

type TilesProps = LabFigures & { shell: ShellLink; onOpenStatement: (() => void) | undefined };

/**
 * Amounts arrive in paise and are formatted here. `groups` can be empty, in which case the invoice
 * count falls back to 0.
 */
function Tiles({ sales: { groups, total }, late, withinTarget, lateNow, shell, onOpenStatement }: TilesProps) {
  // Returns undefined, not a function that does nothing, if the user can't open the entry in any
  // menu group. The row then receives no action.
  function opener(entry: string) {
    const group = entryGroup(shell, entry);
    return group ? () => shell.openEntry(group, entry) : undefined;
  }
  // Open tests that are still within their target time are in none of these three numbers, so they
  // don't affect the percentage. With 17 in time, 2 released late and 1 late now, the tile shows
  // 17 / 20 = 85%. A total of 0 shows a dash, because 0 / 0 would give NaN.
  const tests = withinTarget + late + lateNow;
  return (
    <>
      <FigureRow
        label="Sales"
        value={formatRupees(total.netPaise)}
        detail={joinWithDots(
          count(groups[0]?.patientInvoiceIds.length ?? 0, 'invoice', 'invoices'),
          total.cancellationsPaise > 0 && `${formatRupees(total.cancellationsPaise)} cancelled`,
        )}
        tone="ok"
        onOpen={opener('reports')}
      />
      <FigureRow
        label="Collected"
        value={formatRupees(sum(Object.values(total.collectedByMode), paise => paise))}
        detail={joinWithDots('Taken today', total.refundedPaise > 0 && `${formatRupees(total.refundedPaise)} paid back`)}
        onOpen={onOpenStatement}
      />
      <FigureRow
        label="Pending"
        value={formatRupees(total.outstandingPaise)}
        detail="Still owed on today’s invoices"
        onOpen={opener('invoices')}
      />
      <FigureRow
        label="On time"
        value={tests === 0 ? '—' : `${Math.round((withinTarget / tests) * 100)}%`}
        detail={`${lateNow} late now`}
        tone={lateNow > 0 ? 'late' : 'neutral'}
        onOpen={opener('worklist')}
      />
    </>
  );
}
