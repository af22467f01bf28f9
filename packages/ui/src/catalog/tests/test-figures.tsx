import type { CatalogTest } from '@orvane/contracts';
import type { Bridge, DefaultSourceMarks } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';
import { formatRupees } from '../../words/money-text.ts';
import { FigureCell, FigureRow, Margin } from '../figure-row.tsx';
import { currentOrNextCostPaise } from '../sources/current-rate.ts';

type TestFiguresProps = {
  test: Pick<CatalogTest, 'id' | 'pricePaise' | 'defaultSourceId'> & Pick<DefaultSourceMarks, 'defaultSourceName'>;
  api: Pick<Bridge, 'testSourceRates'>;
  seesCosts: boolean;
  /** The active packages that contain the test. */
  packages: readonly { id: string; name: string }[];
};

/** Shows what a saved test earns and costs. The costs are loaded only once, so use the test's id as `key`. */
export function TestFigures({ test, api, seesCosts, packages }: TestFiguresProps) {
  const { answer, refusal } = useAnswer(seesCosts ? test.id : null, () => api.testSourceRates(test.id));
  // If the costs can't be loaded, a dash is shown instead of an error message.
  const lines = answer ?? (refusal ? [] : null);
  const cost = lines && currentOrNextCostPaise(lines, test.defaultSourceId);
  const [first, ...others] = packages;
  return (
    <FigureRow cells={seesCosts ? 4 : 2}>
      <FigureCell label="Price alone · in" figure={formatRupees(test.pricePaise)} tint="in" />
      {seesCosts && (
        <>
          <FigureCell
            label="Cost · out"
            figure={lines === null ? '…' : cost === null ? '—' : formatRupees(cost)}
            under={test.defaultSourceName ?? undefined}
            tint="out"
          />
          <FigureCell label="Margin" figure={<Margin pricePaise={test.pricePaise} costPaise={cost} />} />
        </>
      )}
      <FigureCell
        label="In packages"
        figure={packages.length}
        under={first ? `${first.name}${others.length > 0 ? ` and ${others.length} more` : ''}` : 'None'}
      />
    </FigureRow>
  );
}
