import type { ResultEntry } from '@orvane/contracts';
import type { ReleasedVersion } from '@orvane/domain';
import { blank, byCode } from './entry-model.ts';

/** Whether two lists hold the same values. A release stores the blank ones too, a revision leaves them out. */
export function sameResults(one: readonly ResultEntry[], other: readonly ResultEntry[]): boolean {
  const [ones, others] = [byCode(one), byCode(other)];
  return [...ones.keys(), ...others.keys()].every(code => {
    const [a, b] = [ones.get(code) ?? blank(code), others.get(code) ?? blank(code)];
    return (
      a.value.trim() === b.value.trim() && a.calculatedOverride === b.calculatedOverride && a.markOverride === b.markOverride
    );
  });
}

/** How a version came out, before the name of who released it. */
export const HOW: Readonly<Record<ReleasedVersion['mode'], string>> = {
  auto: 'Released on submit by',
  approved: 'Approved by',
  revised: 'Revised by',
};
