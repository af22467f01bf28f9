// What a lab's test takes from the master catalog, and where it has left it.
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type { CatalogParameter, CatalogTest, CatalogTestContent, ReadMasterCatalogTestContent } from '@orvane/contracts';
import { PARAMETER_FIELDS, sameRules, TEST_FIELDS } from '@orvane/domain';
import type { LabView, MasterTest } from '../setup.ts';

export type MasterContent = ReadMasterCatalogTestContent;
export type MasterParameter = MasterContent['parameters'][number];
/** What the lab's tests and the master's have in common. */
export type SharedContent = CatalogTestContent | MasterContent;
type SharedParameter = CatalogParameter | MasterParameter;

export const latestVersion = ({ versions }: MasterTest): number => versions.length;

export const masterVersion = (master: MasterTest | undefined, version: number | null): MasterContent | null =>
  (version && master?.versions[version - 1]) || null;

/** The master catalog after a test's next version was published. */
export const withNextVersion = (
  masterTests: readonly MasterTest[],
  id: string,
  change: (latest: MasterContent) => MasterContent,
): MasterTest[] =>
  masterTests.map(master => {
    const latest = master.versions.at(-1);
    return master.id === id && latest ? { ...master, versions: [...master.versions, change(latest)] } : master;
  });

/** The content of the master version that a test follows; null for a test of the lab's own. */
export const followedContent = ({ company }: LabView, test: CatalogTest): MasterContent | null =>
  masterVersion(
    company.masterTests.find(({ id }) => id === test.masterCatalogTestId),
    test.masterVersion,
  );

/** The master's rules reach a lab as suggestions, which mark nobody until a person has verified them. */
export const suggestedRules = ({ rules }: MasterParameter): CatalogParameter['rules'] =>
  rules.map(rule => ({ ...rule, id: randomUUID(), verified: false, verifiedAt: null, verifiedBy: null }));

export function copiedParameter(parameter: MasterParameter): CatalogParameter {
  const { sources: _, ...copied } = parameter;
  return { ...copied, hidden: false, rules: suggestedRules(parameter) };
}

export function copiedContent(master: MasterContent): CatalogTestContent {
  const { loincCode: _, suggestedPricePaise: __, cghsCode: ___, starter: ____, ...content } = master;
  return { ...content, entryOrder: null, parameters: master.parameters.map(copiedParameter) };
}

/** Left out, empty and null say the same: nothing. */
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

/** The paths in which a lab's content differs from the master version that it follows. */
export function overriddenIn(content: CatalogTestContent, master: MasterContent | null): string[] {
  if (!master) return [];
  const codes = new Set([...master.parameters, ...content.parameters].map(({ code }) => code));
  return [
    ...differingTestFields(content, master),
    ...[...codes].flatMap(code => {
      const own = parameterOf(content, code);
      const theirs = parameterOf(master, code);
      // Added, hidden or left out: the whole parameter, whatever its fields say.
      if (!own || !theirs || own.hidden) return [`param:${code}`];
      return differingParameterFields(own, theirs).map(field => `param:${code}.${field}`);
    }),
  ];
}
