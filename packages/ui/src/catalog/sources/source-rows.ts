// The table rows for a test: the machines and outside labs that can run it.
import type { CatalogTest, TestSourceRateLine } from '@orvane/contracts';
import type { DefaultSourceMarks } from '@orvane/requests';
import { parseRupees } from '../../words/money-text.ts';
import { currentRate } from './current-rate.ts';
import type { SourceKit } from './use-source-kit.ts';

export type PlacedTest = Pick<CatalogTest, 'id' | 'defaultSourceId'> & DefaultSourceMarks;

export type SourceRow = {
  sourceId: string;
  name: string;
  kind: TestSourceRateLine['sourceKind'] | null;
  /** The cost that applies today, or the earliest future one if none has started yet. */
  rate: TestSourceRateLine | undefined;
  isDefault: boolean;
  retired: boolean;
};

/** Lists the machines and outside labs that can run a test: the default one first, then the others by name. */
export function rowsOf(
  test: PlacedTest,
  rates: readonly TestSourceRateLine[],
  { equipment }: Pick<SourceKit, 'equipment'>,
  today: string,
): SourceRow[] {
  const ids = [...new Set([test.defaultSourceId, ...rates.map(({ sourceId }) => sourceId)])];
  const rows = ids.map((sourceId): SourceRow => {
    const line = rates.find(rate => rate.sourceId === sourceId);
    const piece = equipment.find(one => one.sourceId === sourceId);
    const isDefault = sourceId === test.defaultSourceId;
    const isOutlab = isDefault && test.outsourced;
    return {
      sourceId,
      name:
        line?.sourceName ??
        piece?.name ??
        (isDefault ? test.defaultSourceName : null) ??
        (isOutlab ? 'Outlab' : 'Where it runs now'),
      kind: line?.sourceKind ?? (piece ? 'in-house' : isOutlab ? 'outlab' : null),
      rate: currentRate(rates, sourceId, today),
      isDefault,
      retired: line?.sourceRetired ?? piece?.retired ?? false,
    };
  });
  return rows.sort((a, b) => Number(b.isDefault) - Number(a.isDefault) || a.name.localeCompare(b.name));
}

export const COST_HELP = 'Enter the cost in rupees, such as 120 or 95.50.';

export function costOf(text: string, fromDay: string): { costPaise: number; fromDay: string } | typeof COST_HELP {
  const costPaise = parseRupees(text);
  return costPaise === null ? COST_HELP : { costPaise, fromDay };
}
