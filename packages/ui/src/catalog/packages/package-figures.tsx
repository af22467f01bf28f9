import type { CatalogTest } from '@orvane/contracts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { FigureCell, FigureRow, Margin } from '../figure-row.tsx';
import { sumRecordedCosts, type TestCosts } from './use-test-costs.ts';

type PackageFiguresProps = {
  /** The typed price in paise, or null if it isn't a valid amount. */
  pricePaise: number | null;
  /** The tests that are in the package now, saved or not. */
  tests: readonly CatalogTest[];
  costs: TestCosts;
  showsCosts: boolean;
};

/** Shows the price, cost and margin of the package, including unsaved changes in the form. */
export function PackageFigures({ pricePaise, tests, costs, showsCosts }: PackageFiguresProps) {
  const alone = tests.reduce((sum, test) => sum + (test.active ? test.pricePaise : 0), 0);
  const total = sumRecordedCosts(tests, costs);
  // If no test has a recorded cost, the cost is unknown. If it were shown as 0, the whole price would look like profit.
  const hasCosts = tests.some(({ id }) => typeof costs.get(id) === 'number');
  const cost = hasCosts ? (total ?? null) : null;
  const number = count(tests.length, 'test', 'tests');
  const costFigure = cost === null ? (total === undefined ? '…' : '—') : formatRupees(cost);
  return (
    <FigureRow cells={showsCosts ? 3 : 2}>
      <FigureCell
        label="Package price · in"
        figure={pricePaise === null ? '—' : formatRupees(pricePaise)}
        under={pricePaise === null ? undefined : savingText(alone - pricePaise)}
        tint="in"
      />
      {showsCosts ? (
        <>
          <FigureCell label="Cost · out" figure={costFigure} under={number} tint="out" />
          <FigureCell label="Margin today" figure={<Margin pricePaise={pricePaise} costPaise={cost} />} />
        </>
      ) : (
        <FigureCell label="Tests alone" figure={formatRupees(alone)} under={number} />
      )}
    </FigureRow>
  );
}

const savingText = (paise: number) =>
  paise >= 0 ? `patient saves ${formatRupees(paise)}` : `${formatRupees(-paise)} above the tests alone`;
