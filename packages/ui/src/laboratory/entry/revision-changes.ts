import type { ResultEntry } from '@orvane/contracts';
import type { ReleasedVersion } from '@orvane/domain';
import { blank, mapResultsByCode } from './entry-model.ts';

/**
 * Whether two lists contain the same results. A missing result counts as blank, because released results include blank ones, but
 * the results from the form don't.
 */
export function sameResults(one: readonly ResultEntry[], other: readonly ResultEntry[]): boolean {
  const [ones, others] = [mapResultsByCode(one), mapResultsByCode(other)];
  return [...ones.keys(), ...others.keys()].every(code => {
    const [a, b] = [ones.get(code) ?? blank(code), others.get(code) ?? blank(code)];
    return (
      a.value.trim() === b.value.trim() && a.calculatedOverride === b.calculatedOverride && a.markOverride === b.markOverride
    );
  });
}

/** The texts for the ways in which a test's results can be released. The screen adds the person's name. */
export const HOW: Readonly<Record<ReleasedVersion['mode'], string>> = {
  auto: 'Released on submit by',
  approved: 'Approved by',
  revised: 'Revised by',
};
