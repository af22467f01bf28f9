/*
 * Checks the wording, amount and tone of the tile about differing invoices. Each case builds
 * outlabs from one sample row and changes only their invoices, so the differences alone decide the
 * result.
 */
import { expect, test } from 'vitest';
import { OUTLAB_COSTS, outlabInvoice } from '../../../page/made-up-finance-reports.ts';
import { outlabFigures } from './outlab-costs-view.tsx';

const [outlab] = OUTLAB_COSTS.outlabs;

/**
 * Creates outlabs whose invoices differ from the lab's own figure by these amounts in paise. Null creates an outlab without an
 * invoice.
 */
const charging = (...differences: (number | null)[]) =>
  differences.flatMap(paise =>
    outlab ? [{ ...outlab, invoices: paise === null ? [] : [outlabInvoice(400_000 + paise, 400_000)] }] : [],
  );

// The last case matters most: the two differences add up to nothing, yet the tile must still warn.
test.each([
  ['nothing was sent', [], '—', 'nothing sent', 'neutral'],
  ['no invoice came', [null, null], '—', 'not invoiced yet', 'neutral'],
  ['all agree', [0, null], '—', 'all matched · 1 not invoiced', 'neutral'],
  ['one charged more', [50_000, 0], '+₹500', '1 outlab differ', 'late'],
  ['one charged less', [-30_000], '−₹300', '1 outlab differ', 'late'],
  ['two differ and even out', [50_000, -50_000], '—', '2 outlabs differ', 'late'],
])('the tile about the outlabs’ invoices when %s', (_, differences, value, detail, tone) => {
  // Sales of 0 also test the share of sales, which must read "-" instead of dividing by zero.
  const figures = outlabFigures({ salesPaise: 0, outlabs: charging(...differences) });
  expect(figures.at(-1)).toEqual({ label: 'Their invoices differ', value, detail, tone });
  expect(figures[1]?.detail).toBe('- of sales');
});
