// A lab can copy tests from the master catalog and change them. These are the fields that may differ from the original. The price
// isn't listed, since it isn't part of a test's content.
import type { CatalogParameter, CatalogTestContent } from '@orvane/contracts';

export const TEST_FIELDS = [
  'name',
  'departmentCode',
  'shortCode',
  'sampleType',
  'sloMinutes',
  'aliases',
  'fasting',
  'preparation',
  'container',
] as const satisfies readonly (keyof CatalogTestContent)[];

export const PARAMETER_FIELDS = [
  'name',
  'order',
  'resultType',
  'options',
  'normalOptions',
  'unit',
  'method',
  'decimals',
  'referenceText',
  'formula',
  'fixedNote',
  'conditionalNotes',
  'rules',
  'analyteCode',
] as const satisfies readonly (keyof CatalogParameter)[];
