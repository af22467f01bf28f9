// What a review's choices start at, and which of them go together: limits, notes and formulas hold in their parameter's unit alone.
import type { CatalogTest, ReviewChoice, ReviewItem } from '@orvane/contracts';
import { sameContent } from '../../records/same-content.ts';
import { IN_UNIT } from './merge-typing.ts';
import { pathLabel } from './review-words.ts';

export type ReviewTerms = {
  /** The path whose choice is this item's too. */
  decidedBy: string;
  start: ReviewChoice;
  /** What binds the choice, in words. */
  notes: readonly string[];
};

/** `overridden` are the paths in which the lab left the master. */
export function reviewTerms(
  { path, defaultChoice }: ReviewItem,
  items: readonly ReviewItem[],
  overridden: CatalogTest['overridden'],
): ReviewTerms {
  const alone: ReviewTerms = { decidedBy: path, start: defaultChoice, notes: [] };
  const [parameter = ''] = path.split('.');
  const unitPath = `${parameter}.unit`;
  const inUnit = IN_UNIT.map(field => `${parameter}.${field}`);
  if (!inUnit.includes(path)) return alone;

  const unit = items.find(one => one.path === unitPath);
  if (!unit) {
    const isForOther = overridden.includes(unitPath);
    return isForOther ? { ...alone, start: 'keep', notes: ['Written for the master’s unit, not for yours.'] } : alone;
  }
  if (sameContent(unit.masterAfter ?? '', unit.labValue ?? '')) return alone;

  const bound = items.filter(one => inUnit.includes(one.path));
  // The master has no such value for its new unit.
  const left = inUnit.filter(one => overridden.includes(one) && !bound.some(({ path }) => path === one));
  return {
    decidedBy: unitPath,
    start: left.length === 0 && bound.every(one => one.defaultChoice === 'take') ? 'take' : 'keep',
    notes: [
      ...(bound.length > 1 ? ['All that is read in this unit is kept or taken together.'] : []),
      ...(path === unitPath && left.length > 0
        ? [`If you take the unit, change these too, which stay yours: ${left.map(pathLabel).join(', ')}.`]
        : []),
    ],
  };
}
