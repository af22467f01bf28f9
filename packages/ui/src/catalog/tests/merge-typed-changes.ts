// Merges the changes typed in a test's form into the server's current version, which someone else may have changed meanwhile.
import type { CatalogParameter } from '@orvane/contracts';
import { isSameUnit, ownValue, PARAMETER_FIELDS } from '@orvane/domain';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { pathLabel, reviewLines } from './review-words.ts';
import type { TestForm } from './test-form.ts';

type Merged<Fields> = {
  merged: Fields;
  /** One text for each conflict with someone else's change: the field's name and its current value on the server. */
  clashes: string[];
};

/**
 * Applies the typed changes to the server's current version. If someone else has changed the same field, the typed value wins and
 * the conflict is reported.
 */
export function mergeTypedChanges(before: TestForm, typed: TestForm, now: TestForm): Merged<TestForm> {
  const fields = mergeFields(before, typed, now, [['turnaroundHours', 'turnaroundMins']]);
  const parameters = mergeParameters(before.parameters, typed.parameters, now.parameters);
  return {
    merged: { ...fields.merged, parameters: parameters.merged },
    clashes: [
      ...fields.both.filter(field => field !== 'parameters').map(field => said(field, now[field])),
      ...parameters.clashes,
    ],
  };
}

/** The labels of fields that exist only in the form. A saved test stores their values in another way. */
const LABELS: Readonly<Record<string, string>> = {
  price: 'Price (₹)',
  turnaroundHours: 'Turnaround, hours',
  turnaroundMins: 'Turnaround, minutes',
};

const said = (path: string, value: unknown) =>
  `${ownValue(LABELS, path) ?? pathLabel(path)}: ${reviewLines(path, value).join('; ')}`;

/**
 * Copies the user's changed fields into the server's version. If one field of a `together` group has changed, the whole group is
 * copied.
 */
function mergeFields<Fields extends object>(
  before: Partial<Fields>,
  typed: Fields,
  now: Fields,
  together: readonly (readonly (keyof Fields)[])[],
) {
  const keys = [...new Set(Object.keys({ ...before, ...typed, ...now }) as (keyof Fields)[])];
  const alone = keys.filter(key => !together.some(group => group.includes(key))).map(key => [key]);
  const merged = { ...now };
  const both: (keyof Fields)[] = [];
  for (const group of [...together, ...alone]) {
    if (isSame(typed, before, group)) continue;
    for (const key of group) merged[key] = typed[key];
    if (!isSame(now, before, group)) both.push(...group.filter(key => !equalIgnoringEmptyFields(now[key], typed[key])));
  }
  return { merged, both };
}

const isSame = <Fields extends object>(a: Partial<Fields>, b: Partial<Fields>, keys: readonly (keyof Fields)[]) =>
  keys.every(key => equalIgnoringEmptyFields(a[key], b[key]));

type Parameters = readonly CatalogParameter[];

const ofCode = (parameters: Parameters, code: string) => parameters.find(one => one.code === code);

function mergeParameters(before: Parameters, typed: Parameters, now: Parameters): Merged<CatalogParameter[]> {
  const clashes: string[] = [];
  const held = now.flatMap(theirs => {
    const path = `param:${theirs.code}`;
    const was = ofCode(before, theirs.code);
    const mine = ofCode(typed, theirs.code);
    if (mine) {
      const one = mergeParameter(was ?? WITHOUT_RULES, mine, theirs);
      clashes.push(...one.both.map(field => said(`${path}.${field}`, theirs[field])));
      return [one.merged];
    }
    if (!was) return [theirs];
    // The user has removed this parameter or changed its code. Any change that someone else has made to it is then a conflict.
    const changed = PARAMETER_FIELDS.filter(field => !equalIgnoringEmptyFields(was[field], theirs[field]));
    clashes.push(...changed.map(field => said(`${path}.${field}`, theirs[field])));
    return [];
  });
  const own = typed.filter(mine => {
    // While the user types a code, two parameters may briefly have the same code. The server's version is merged only with the
    // first one, and the second one is kept as typed.
    if (ofCode(typed, mine.code) !== mine) return true;
    if (ofCode(now, mine.code)) return false;
    const was = ofCode(before, mine.code);
    if (was && !equalIgnoringEmptyFields(was, mine)) clashes.push(`${pathLabel(`param:${mine.code}`)}: removed`);
    return !was || !equalIgnoringEmptyFields(was, mine);
  });
  return { merged: [...held, ...own], clashes };
}

/** The unit of a parameter, and the fields whose numbers are only right in that unit. */
export const UNIT_DEPENDENT_FIELDS = ['unit', 'rules', 'referenceText', 'formula', 'conditionalNotes'] as const;

/**
 * Used as the earlier version if the user and someone else have both added a parameter with the same code. If the user's form has
 * no rules for it, the other person's rules are kept.
 */
const WITHOUT_RULES: Partial<CatalogParameter> = { rules: [] };

function mergeParameter(before: Partial<CatalogParameter>, typed: CatalogParameter, now: CatalogParameter) {
  const { merged, both } = mergeFields(before, typed, now, [['resultType', 'options', 'normalOptions', 'formula']]);
  const isUnitAtOdds =
    !isSameUnit(typed.unit, now.unit) &&
    !isSame(typed, before, UNIT_DEPENDENT_FIELDS) &&
    !isSame(now, before, UNIT_DEPENDENT_FIELDS);
  const moved = isUnitAtOdds ? UNIT_DEPENDENT_FIELDS.filter(field => !equalIgnoringEmptyFields(now[field], before[field])) : [];
  return { merged, both: [...new Set([...both, ...moved])] };
}
