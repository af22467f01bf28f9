// Finds the master catalog's values for the fields of a test, and describes reference rules in one line.
import type { AgeEdge, CatalogParameter, ReadMasterCatalogTestContent, VALUE_SOURCE_FIELDS } from '@orvane/contracts';
import { PARAMETER_FIELDS, type Sex, sameRules, TEST_FIELDS } from '@orvane/domain';

export type MasterParameter = ReadMasterCatalogTestContent['parameters'][number];

/** The master catalog's values by field path, such as `name` or `param:HB.unit`. */
export type MasterValues = ReadonlyMap<string, unknown>;

export function masterValuesOf(master: ReadMasterCatalogTestContent): MasterValues {
  return new Map<string, unknown>([
    ...TEST_FIELDS.map(field => [field, master[field]] as const),
    ...master.parameters.flatMap(parameter =>
      PARAMETER_FIELDS.map(field => [`param:${parameter.code}.${field}`, masterValue(parameter, field)] as const),
    ),
  ]);
}

function masterValue(parameter: MasterParameter, field: (typeof PARAMETER_FIELDS)[number]): unknown {
  if (field === 'rules') return parameter.rules.map(ruleText);
  if (field === 'conditionalNotes') return parameter.conditionalNotes.map(({ text }) => text);
  return parameter[field];
}

export type RuleLine = { sex: Sex | null; ageFrom: AgeEdge; ageTo: AgeEdge; low: number | null; high: number | null };

/** Describes the normal range for a sex and an age group in one line, such as "male, 18 years to no limit: 13 to 17". */
export function ruleText({ sex, ageFrom, ageTo, low, high }: RuleLine): string {
  const ages = ageFrom || ageTo ? `, ${edgeText(ageFrom) || 'birth'} to ${edgeText(ageTo) || 'no limit'}` : '';
  return `${sex ?? 'any sex'}${ages}: ${low ?? 'no low'} to ${high ?? 'no high'}`;
}

export const edgeText = (edge: AgeEdge): string => (edge ? `${edge.value} ${edge.unit}` : '');

type SourceField = (typeof VALUE_SOURCE_FIELDS)[number];

/** The literature that the master catalog cites for a value. Null once the lab has changed that value. */
export function sourceShown(
  field: SourceField,
  own: Pick<CatalogParameter, SourceField>,
  master: MasterParameter | undefined,
): string | null {
  const source = master?.sources?.[field];
  if (!master || !source?.trim()) return null;
  const isMasters = field === 'rules' ? sameRules(own.rules, master.rules) : own[field] === master[field];
  return isMasters ? source : null;
}
