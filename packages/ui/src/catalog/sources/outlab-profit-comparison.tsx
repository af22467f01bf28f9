/*
 * Shows what the lab keeps of a test's price at each outlab and offers to move the test to a
 * better one. `findBetterOutlab` decides whether there is an offer; without one, both the hint and
 * the move button are absent. A move first looks up the outlab's source id, then sets it as the
 * test's default, and finally calls `onMoved` so that the parent can reload. The figures and the
 * buttons are placed into slots of the page's side column, not where the component itself stands.
 */
import type { Bridge } from '@orvane/requests';
import { Button, classes, MainActions, mainButton, Notice, sideButton } from '@orvane/ui-kit';
import { useState } from 'react';
import { inSide, type Place } from '../../look/page-slots.tsx';
import { useIsWide } from '../../look/use-is-wide.ts';
import { useChange } from '../../records/use-change.ts';
import { formatRupees } from '../../words/money-text.ts';
import { shareOf } from '../figure-row.tsx';
import { findBetterOutlab, type OutlabSource, type OutlabTest, PROBLEMS, signed, sortOutlabsByProfit } from './outlab-tests.ts';

type ProfitPerTestProps = {
  api: Pick<Bridge, 'testSourceRates' | 'setCatalogTestDefaultSource'>;
  test: OutlabTest;
  /**
   * Called after the server has accepted the move, not when the button is pressed.
   */
  onMoved: () => void;
  onNewRate: () => void;
  side: Place;
  /**
   * The place for the buttons in a wide window. In a narrow one they go to `side`, below the
   * figures.
   */
  stepsSide: Place;
};

/**
 * Shows the lab's profit on a test at each outside lab, and a button that moves the test to the best one. Use the test's id as
 * `key`.
 */
export function OutlabProfitComparison({ api, test, onMoved, onNewRate, side, stepsSide }: ProfitPerTestProps) {
  const { id: testId, testName, pricePaise } = test;
  // The message about a finished move belongs to one test. Without a new `key` for another test,
  // it would stay and name the wrong one.
  const [done, setDone] = useState<string | null>(null);
  const { run, busy, problem } = useChange(null, PROBLEMS);
  const better = findBetterOutlab(test);
  const isWide = useIsWide();

  // Outlabs are compared by vendor id, but the default is set by source id, so the test's rates
  // are read first to get from one to the other.
  const runAtBest = ({ vendorId, outlab }: OutlabSource) =>
    run(async () => {
      // Removes the message of an earlier move, so that it can't stand beside a new problem.
      setDone(null);
      const line = (await api.testSourceRates(testId)).find(one => one.vendorId === vendorId);
      // Thrown inside `run`, so that it ends up in `problem` like a refusal from the server.
      if (!line) throw new Error('SOURCE_NOT_FOUND');
      await api.setCatalogTestDefaultSource(testId, line.sourceId);
      setDone(`${testName} runs at ${outlab} from now on. Samples already sent stay where they are.`);
      onMoved();
    });

  return (
    <>
      {inSide(
        <section aria-label="Profit per test" className="grid gap-3">
          <h3 className="text-lead font-semibold">Profit per test sold</h3>
          <p className="text-small text-muted">
            {pricePaise === null
              ? 'The test has no price, so what it earns can’t be worked out.'
              : `What the lab keeps of ${formatRupees(pricePaise)} at each outlab, best first.`}
          </p>
          <ul aria-label="Profit at each outlab" className="grid gap-3">
            {sortOutlabsByProfit(test).map(({ source, profit }) => (
              <ProfitLine key={source.vendorId} outlab={source.outlab} profit={profit} pricePaise={pricePaise} />
            ))}
          </ul>
          {better && (
            <div className="grid gap-1 rounded-sheet border bg-ok-tint p-3">
              <p className="font-semibold">
                It runs at {better.from} by default. {better.to.outlab} would keep {formatRupees(better.gain)} more on each one
                sold.
              </p>
              <p className="text-small text-muted">
                Run it there with the button below: new samples go there; samples already sent stay where they are.
              </p>
            </div>
          )}
          {problem && <Notice tone="problem">{problem}</Notice>}
          <Notice tone="done">{done}</Notice>
        </section>,
        side,
      )}
      {inSide(
        <div className="pt-3">
          <MainActions layout="column">
            {better && (
              <Button className={sideButton} busy={busy} busyLabel="Moving…" onClick={() => runAtBest(better.to)}>
                Run it at {better.to.outlab}
              </Button>
            )}
            <Button variant="primary" className={mainButton} onClick={onNewRate}>
              New outlab rate
            </Button>
          </MainActions>
        </div>,
        // In a narrow window the buttons scroll with the page. At a fixed place they would cover the table.
        isWide ? stepsSide : side,
      )}
    </>
  );
}

/**
 * Both amounts are in paise. `profit` is null where it can't be worked out, which is shown as a
 * dash.
 */
type ProfitLineProps = { outlab: string; profit: number | null; pricePaise: number | null };

function ProfitLine({ outlab, profit, pricePaise }: ProfitLineProps) {
  // A price of null or 0 gives no share, which also avoids dividing by zero. A share of −20 is
  // written out as it is, but its bar is held at 0% width; one above 100 fills the bar.
  const share = profit !== null && pricePaise ? shareOf(profit, pricePaise) : null;
  return (
    <li className="grid gap-1">
      <div className="flex items-baseline justify-between gap-2">
        <span className="min-w-0 wrap-anywhere">{outlab}</span>
        {profit === null ? (
          '—'
        ) : (
          <span className={classes('font-semibold whitespace-nowrap tabular-nums', profit < 0 ? 'text-warn' : 'text-ok')}>
            {signed(profit)}
            {share !== null && ` · ${share}%`}
          </span>
        )}
      </div>
      {share !== null && (
        <div aria-hidden="true" className="h-1.5 overflow-clip rounded-full bg-ground">
          <div className="h-full bg-ok" style={{ width: `${Math.min(100, Math.max(0, share))}%` }} />
        </div>
      )}
      {profit !== null && profit < 0 && (
        <p className="text-small text-warn">Every one sold here loses {formatRupees(-profit)}.</p>
      )}
    </li>
  );
}
