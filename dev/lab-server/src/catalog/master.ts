// Copies tests from the master catalog to a lab, and finds where the lab's tests differ from the master catalog.
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { CatalogParameter, CatalogTest, CatalogTestContent, ReadMasterCatalogTestContent } from '@orvane/contracts';
import { PARAMETER_FIELDS, sameRules, TEST_FIELDS } from '@orvane/domain';
import type { LabView, MasterTest } from '../setup.ts';

export type MasterContent = ReadMasterCatalogTestContent;
export type MasterParameter = MasterContent['parameters'][number];
/** The content of a test in a lab's catalog or in the master catalog. */
export type SharedContent = CatalogTestContent | MasterContent;
type SharedParameter = CatalogParameter | MasterParameter;

export const latestVersion = ({ versions }: MasterTest): number => versions.length;

export const masterVersion = (master: MasterTest | undefined, version: number | null): MasterContent | null =>
  (version && master?.versions[version - 1]) || null;

/** Returns the master catalog with a new version of one test. */
export const publishNextVersion = (
  masterTests: readonly MasterTest[],
  id: string,
  change: (latest: MasterContent) => MasterContent,
): MasterTest[] =>
  masterTests.map(master => {
    const latest = master.versions.at(-1);
    return master.id === id && latest ? { ...master, versions: [...master.versions, change(latest)] } : master;
  });

/**
 * A lab's test may be based on a version of a test in the master catalog. Returns the content of that version, or null if the lab
 * made the test itself.
 */
export const followedContent = ({ company }: LabView, test: CatalogTest): MasterContent | null =>
  masterVersion(
    company.masterTests.find(({ id }) => id === test.masterCatalogTestId),
    test.masterVersion,
  );

/**
 * Copies a parameter's reference rules from the master catalog. Until someone at the lab has verified the copies, they aren't
 * used to mark results as high or low.
 */
export const copyRulesUnverified = ({ rules }: MasterParameter): CatalogParameter['rules'] =>
  rules.map(rule => ({ ...rule, id: randomUUID(), verified: false, verifiedAt: null, verifiedBy: null }));

export function copiedParameter(parameter: MasterParameter): CatalogParameter {
  const { sources: _, ...copied } = parameter;
  return { ...copied, hidden: false, rules: copyRulesUnverified(parameter) };
}

export function copiedContent(master: MasterContent): CatalogTestContent {
  const { loincCode: _, suggestedPricePaise: __, cghsCode: ___, starter: ____, ...content } = master;
  return { ...content, entryOrder: null, parameters: master.parameters.map(copiedParameter) };
}

/** Returns null for missing and empty values, so that they count as equal when two tests are compared. */
const stated = (value: unknown): unknown =>
  value === '' || (Array.isArray(value) && value.length === 0) ? null : (value ?? null);

const sameValue = (a: unknown, b: unknown): boolean => isDeepStrictEqual(stated(a), stated(b));

export const differingTestFields = (a: SharedContent, b: SharedContent) =>
  TEST_FIELDS.filter(field => !sameValue(a[field], b[field]));

export const differingParameterFields = (a: SharedParameter, b: SharedParameter) =>
  PARAMETER_FIELDS.filter(field => (field === 'rules' ? !sameRules(a.rules, b.rules) : !sameValue(a[field], b[field])));

export const parameterOf = <Parameter extends SharedParameter>(
  { parameters }: { parameters: Parameter[] },
  code: string,
): Parameter | undefined => parameters.find(parameter => parameter.code === code);

/** The paths of all fields in which a lab's test differs from the version in the master catalog on which it is based. */
export function findOverriddenPaths(content: CatalogTestContent, master: MasterContent | null): string[] {
  if (!master) return [];
  const codes = new Set([...master.parameters, ...content.parameters].map(({ code }) => code));
  return [
    ...differingTestFields(content, master),
    ...[...codes].flatMap(code => {
      const own = parameterOf(content, code);
      const theirs = parameterOf(master, code);
      // A parameter that was added, hidden or left out is reported as one difference, not field by field.
      if (!own || !theirs || own.hidden) return [`param:${code}`];
      return differingParameterFields(own, theirs).map(field => `param:${code}.${field}`);
    }),
  ];
}
