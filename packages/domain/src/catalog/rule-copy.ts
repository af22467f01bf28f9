// Plans how reference rules are copied from one test to another. Each parameter's rules go to the parameter with the same code,
// because both measure the same thing.
import { isActiveButAssumed, isInForce, type ReferenceRule } from './reference-rules.ts';
import { isSameUnit } from './same-unit.ts';

export interface CopyParameter {
  code: string;
  unit: string;
  rules: readonly (Pick<ReferenceRule, 'verified'> & { assumed: boolean })[];
}

export type CopyStep = { code: string } & (
  | { outcome: 'skip'; reason: 'not-in-target' | 'no-rules-to-copy' | 'unit-differs' | 'not-checked' }
  | { outcome: 'keep'; reason: 'has-own-rules' }
  /** `replaces` is the number of the target parameter's rules that the copied rules will replace. */
  | { outcome: 'copy'; replaces: number }
);

export function planRuleCopy(
  source: readonly CopyParameter[],
  target: readonly CopyParameter[],
  options: { replace: boolean },
): CopyStep[] {
  return source.map(from => {
    const { code } = from;
    const to = target.find(parameter => parameter.code === code);
    if (!to) return { code, outcome: 'skip', reason: 'not-in-target' };
    // Skips a parameter that has no verified rules. Unverified rules aren't copied, because the server would make the copies
    // active.
    if (!from.rules.some(isInForce)) return { code, outcome: 'skip', reason: 'no-rules-to-copy' };
    // A limit in g/dL would be wrong for values in g/L.
    if (!isSameUnit(from.unit, to.unit)) return { code, outcome: 'skip', reason: 'unit-differs' };
    // These limits may be for the parameter's old unit. The server would mark the copies as checked.
    if (from.rules.some(isActiveButAssumed)) return { code, outcome: 'skip', reason: 'not-checked' };
    if (to.rules.length > 0 && !options.replace) return { code, outcome: 'keep', reason: 'has-own-rules' };
    return { code, outcome: 'copy', replaces: to.rules.length };
  });
}
