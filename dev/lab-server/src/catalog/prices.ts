// The routes for importing price lists from a file. The preview and the real import use the same checks.
import { type PriceListAnswer, type PriceListRequest, priceListRequestSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { Lab } from '../lab.ts';
import { type Ask, post, type Route } from '../routes.ts';
import { savedNote } from './saving.ts';
import { sameCode } from './short-codes.ts';

const { catalog } = PERMISSION_SETS;

export const priceRoutes: Route[] = [
  post('/catalog/tests/prices/preview', catalog, priceListRequestSchema, ({ lab }, list) => judge(lab, list)),
  post('/catalog/tests/prices/apply', catalog, priceListRequestSchema, apply),
];

type Line = PriceListAnswer['lines'][number];

/**
 * Only reads, so the preview can use it without saving anything.
 */
function judge({ setup }: Lab, { rows }: PriceListRequest): PriceListAnswer {
  const lines = rows.map(({ shortCode, pricePaise }): Line => {
    const test = setup.tests.find(({ content }) => sameCode(content.shortCode, shortCode));
    const line = {
      shortCode,
      testId: test?.id ?? null,
      name: test?.content.name ?? null,
      beforePaise: test?.pricePaise ?? null,
      afterPaise: pricePaise,
    };
    // All lines with a repeated code are refused, not just the later ones, because nothing tells
    // which price is meant. This comes before the lookup, so an unknown code given twice is
    // reported as repeated.
    if (rows.filter(row => sameCode(row.shortCode, shortCode)).length > 1)
      return { ...line, state: 'refused', problem: 'REPEATED' };
    if (!test) return { ...line, state: 'refused', problem: 'NOT_FOUND' };
    return { ...line, state: test.pricePaise === pricePaise ? 'unchanged' : 'changed', problem: null };
  });
  const howMany = (state: Line['state']) => lines.filter(line => line.state === state).length;
  return { lines, changed: howMany('changed'), refused: howMany('refused') };
}

function apply({ lab, change }: Ask, list: PriceListRequest): PriceListAnswer {
  // The list is judged again here, against the prices of this moment and not those at the time of
  // the preview.
  const answer = judge(lab, list);
  const prices = new Map(answer.lines.flatMap(line => (line.state === 'changed' ? [[line.testId, line.afterPaise]] : [])));
  // Only a missing entry falls back to the old price, so a new price of 0 would be kept.
  const tests = lab.setup.tests.map(test => ({ ...test, pricePaise: prices.get(test.id) ?? test.pricePaise }));
  const notes = lab.setup.tests.flatMap((before, place) => {
    // The new list is made from the old one in the same order, so the same place holds the same
    // test.
    const after = tests[place];
    return after && prices.has(before.id) ? [savedNote(before, after)] : [];
  });
  // All prices are saved in one change with one note per test. If no price differs, nothing is
  // saved or noted.
  if (notes.length > 0) change(notes, { tests });
  return answer;
}
