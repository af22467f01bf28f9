import type { ReviewItem } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { reviewTerms } from './review-choices.ts';

const item = (field: string, defaultChoice: ReviewItem['defaultChoice'], change: Partial<ReviewItem> = {}): ReviewItem => ({
  path: `param:CK.${field}`,
  kind: 'changed',
  defaultChoice,
  ...change,
});
const unit = (defaultChoice: ReviewItem['defaultChoice'], labValue = 'U/L') =>
  item('unit', defaultChoice, { labValue, masterAfter: 'µkat/L' });

it.each<[string, ReviewItem[], string[], string[]]>([
  ['a unit with all that is read in it', [unit('take'), item('rules', 'take')], [], ['unit take', 'unit take']],
  ['a unit of which something is kept', [unit('take'), item('rules', 'keep')], [], ['unit keep', 'unit keep']],
  [
    'a unit beside another parameter’s limits',
    [unit('keep'), item('rules', 'take', { path: 'param:CKMB.rules' })],
    [],
    ['unit keep', 'rules take'],
  ],
  ['a unit that the lab has already', [unit('keep', 'µkat/L'), item('rules', 'take')], [], ['unit keep', 'rules take']],
  [
    'limits for a unit that the lab left',
    [item('rules', 'take'), item('method', 'take')],
    ['unit'],
    ['rules keep', 'method take'],
  ],
  ['a unit whose limits are the lab’s own', [unit('take')], ['rules'], ['unit keep']],
])('starts %s where no limit is read in another unit', (_, items, own, expected) => {
  const overridden = own.map(field => `param:CK.${field}`);
  const terms = items.map(one => reviewTerms(one, items, overridden));
  expect(terms.map(({ decidedBy, start }) => `${decidedBy.split('.')[1]} ${start}`)).toEqual(expected);
});
