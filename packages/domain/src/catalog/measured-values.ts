import type { CatalogParameter, CatalogTestContent } from '@orvane/contracts';
import { isOneOfNames, normaliseName } from '../named.ts';
import { sameRules } from './rule-identity.ts';
import { isSameUnit } from './same-unit.ts';

type Value = Pick<CatalogParameter, 'name' | 'analyteCode' | 'unit' | 'rules' | 'hidden'>;

/** Values without ranges count as different, because nothing shows that their samples are taken under the same conditions. */
const isSameValue = (one: Value, other: Value): boolean =>
  (one.analyteCode || null) === (other.analyteCode || null) &&
  (Boolean(one.analyteCode) || isOneOfNames(one.name, [other.name])) &&
  isSameUnit(one.unit, other.unit) &&
  one.rules.length > 0 &&
  sameRules(one.rules, other.rules);

export type MeasuringTest = Pick<CatalogTestContent, 'sampleType'> & { parameters: readonly Value[] };

const reportedValues = ({ parameters }: MeasuringTest) => parameters.filter(({ hidden }) => !hidden);

/**
 * Whether a larger test also measures every value of a test in the same sample, such as a blood count the haemoglobin. Values
 * with other units or ranges are different ones, such as the sugar before and after food. At least one value must have an
 * analyte, because values of different tests can have the same name, such as "Result".
 */
export function isMeasuredBy(test: MeasuringTest, larger: MeasuringTest): boolean {
  const own = reportedValues(test);
  const others = reportedValues(larger);
  return (
    own.some(({ analyteCode }) => analyteCode) &&
    own.length < others.length &&
    normaliseName(test.sampleType) === normaliseName(larger.sampleType) &&
    own.every(value => others.some(other => isSameValue(value, other)))
  );
}
