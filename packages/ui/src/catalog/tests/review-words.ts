// Describes the fields and values in an update of the master catalog.
import type { ReviewItem } from '@orvane/contracts';
import { ownValue, type PARAMETER_FIELDS, type TEST_FIELDS } from '@orvane/domain';
import { type RuleLine, ruleText } from './master-values.ts';

/**
 * The `Record` type demands a label for each field in the list, so a field added there without a
 * label here fails the type check.
 */
const TEST_LABELS: Record<(typeof TEST_FIELDS)[number], string> = {
  name: 'Name',
  departmentCode: 'Department',
  shortCode: 'Short code',
  sampleType: 'Sample type',
  sloMinutes: 'Turnaround target (minutes)',
  aliases: 'Also called',
  fasting: 'Fasting',
  preparation: 'Preparation',
  container: 'Container',
};

const PARAMETER_LABELS: Record<(typeof PARAMETER_FIELDS)[number], string> = {
  name: 'Name',
  order: 'Order',
  resultType: 'Result type',
  options: 'Choices',
  normalOptions: 'Normal answers',
  unit: 'Unit',
  method: 'Method',
  decimals: 'Decimal places',
  referenceText: 'Reference text',
  formula: 'Formula',
  fixedNote: 'Fixed note',
  conditionalNotes: 'Notes',
  rules: 'Reference rules',
  analyteCode: 'Analyte',
};

export const REASONS: Record<NonNullable<ReviewItem['reason']>, string> = {
  OVERRIDDEN: 'You changed this',
  IN_USE: 'In use in your copy: by a formula, note or verified rule, or another parameter names this analyte',
};

/** Returns the label of a field, such as "HB · Unit". */
export function pathLabel(path: string): string {
  // A path without "param:" names a field of the test itself. A field without a label is shown by
  // its raw name.
  if (!path.startsWith('param:')) return ownValue(TEST_LABELS, path) ?? path;
  // "param:HB.unit" gives the code "HB" and the field "unit", so the result is "HB · Unit".
  // "param:HB" has no field and gives "Parameter HB".
  const [code = '', field] = path.slice('param:'.length).split('.');
  return field === undefined ? `Parameter ${code}` : `${code} · ${ownValue(PARAMETER_LABELS, field) ?? field}`;
}

/**
 * Relies on the dot as the separator between code and field, as `pathLabel` does.
 */
export const isWholeParameter = (path: string): boolean => path.startsWith('param:') && !path.includes('.');

const NONE = ['none'];

type Fields = Record<string, unknown>;

/**
 * Arrays are excluded because `typeof` calls them objects too, and `reviewLines` must treat lists
 * separately.
 */
export const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * Zero, false and an empty list are not missing. An order of 0 is therefore shown as "0", and
 * callers check for empty lists themselves.
 */
export const isMissing = (value: unknown): boolean => value === null || value === undefined || value === '';

/** Describes a value from an update of the master catalog. Returns one text for each line to show. */
export function reviewLines(path: string, value: unknown): string[] {
  // The order of these checks matters: missing values and single objects are handled first, so
  // that the path decides only how the entries of a non-empty list are worded.
  if (isMissing(value)) return NONE;
  if (isRecord(value)) return [parameterText(value)];
  if (!Array.isArray(value)) return [String(value)];
  if (value.length === 0) return NONE;
  if (path.endsWith('.rules')) return value.map(rule => (isRecord(rule) ? ruleText(asRule(rule)) : String(rule)));
  if (path.endsWith('.conditionalNotes')) return value.map(note => (isRecord(note) ? noteText(note) : String(note)));
  return value.map(String);
}

// The values from the master catalog are not validated, so the type of each field is checked here.
const asRule = ({ sex, ageFrom, ageTo, low, high }: Fields): RuleLine => ({
  sex: sex === 'male' || sex === 'female' || sex === 'other' ? sex : null,
  ageFrom: asEdge(ageFrom),
  ageTo: asEdge(ageTo),
  low: typeof low === 'number' ? low : null,
  high: typeof high === 'number' ? high : null,
});

/**
 * An age limit is kept only if it has both a numeric value and a known unit. With { value: 6,
 * unit: "weeks" } the result is null, as if no limit were given.
 */
function asEdge(edge: unknown): RuleLine['ageFrom'] {
  if (!isRecord(edge) || typeof edge.value !== 'number') return null;
  const { value, unit } = edge;
  return unit === 'days' || unit === 'months' || unit === 'years' ? { value, unit } : null;
}

/**
 * Only "between" reads `low` and `high`; the other operators read `value`. With low 3 and high 5
 * the text starts "When the result is between 3 and 5".
 */
function noteText({ condition, text }: Fields): string {
  const { op, value, low, high } = isRecord(condition) ? condition : {};
  const when = op === 'between' ? `between ${low} and ${high}` : `${op} ${value}`;
  return `When the result is ${when}: ${text}`;
}

/**
 * A whole parameter becomes one line, such as "Haemoglobin (HB), unit g/L". Without a name the
 * code stands alone, and without both the word "Parameter" is used. A missing unit or method
 * yields false, which the filter removes before joining.
 */
function parameterText({ code, name, unit, method }: Fields): string {
  const named = name ? `${name}${code ? ` (${code})` : ''}` : String(code || 'Parameter');
  return [named, !isMissing(unit) && `unit ${unit}`, !isMissing(method) && `method ${method}`].filter(Boolean).join(', ');
}
