import type { CatalogTest, TestSourceRateLine } from '@orvane/contracts';
import { useEffect, useState } from 'react';
import type { Bridge, DefaultSourceMarks } from '../../../../../src/shared/index.ts';
import { formatRupees } from '../../words/money-text.ts';
import { FigureCell, FigureRow, Margin } from '../figure-row.tsx';
import { costNow } from '../sources/current-rate.ts';

type TestFiguresProps = {
  test: Pick<CatalogTest, 'id' | 'pricePaise' | 'defaultSourceId'> & Pick<DefaultSourceMarks, 'defaultSourceName'>;
  api: Pick<Bridge, 'testSourceRates'>;
  seesCosts: boolean;
  /** The active ones that hold the test. */
  packages: readonly { id: string; name: string }[];
};

/** What a saved test earns and costs. It reads the costs once: give it the test's id as its key. */
export function TestFigures({ test, api, seesCosts, packages }: TestFiguresProps) {
  const lines = useRateLines(api, test.id, seesCosts);
  const cost = lines && costNow(lines, test.defaultSourceId);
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

/** Null until the answer is in. Without one there is no cost to show, and nothing else to say. */
function useRateLines(api: TestFiguresProps['api'], testId: string, wanted: boolean) {
  const [lines, setLines] = useState<readonly TestSourceRateLine[] | null>(null);
  useEffect(() => {
    if (!wanted) return;
    let isShown = true;
    const keep = (answer: readonly TestSourceRateLine[]) => isShown && setLines(answer);
    api.testSourceRates(testId).then(keep, () => keep([]));
    return () => {
      isShown = false;
    };
  }, [api, testId, wanted]);
  return lines;
}
