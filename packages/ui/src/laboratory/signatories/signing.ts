// Who signs the reports of which departments, as the screen of signatories says it.
import type { CatalogTest, Department, PatientInvoiceReportSignatorySummary, ReportSetup } from '@orvane/contracts';
import { count } from '../../words/count.ts';

export type UsedDepartment = Pick<Department, 'code' | 'name'>;

export type Signatory = PatientInvoiceReportSignatorySummary;

const byText = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** The departments of the tests that the lab offers, in the catalog's order; codes that it has no department for come last. */
export function departmentsInUse(
  tests: readonly (Pick<CatalogTest, 'active'> & { content: Pick<CatalogTest['content'], 'departmentCode'> })[],
  departments: readonly Department[],
): UsedDepartment[] {
  const codes = new Set(tests.filter(({ active }) => active).map(({ content }) => content.departmentCode));
  const known = departments
    .filter(({ code }) => codes.has(code))
    .sort((a, b) => a.sortOrder - b.sortOrder || a.code.localeCompare(b.code));
  const unknown = [...codes].filter(code => !known.some(department => department.code === code)).sort(byText);
  return [...known.map(({ code, name }) => ({ code, name })), ...unknown.map(code => ({ code, name: code }))];
}

/** A department's signatories in printing order, by their ids. */
export const signersOf = ({ departments }: Pick<ReportSetup, 'departments'>, code: string): string[] =>
  departments.find(department => department.code === code)?.patientInvoiceReportSignatories.map(({ id }) => id) ?? [];

/** A change of a department's signatories, made on their list as the server has it by then. */
export type SignersChange = (signers: readonly string[]) => string[];

export const without =
  (id: string): SignersChange =>
  signers =>
    signers.filter(one => one !== id);

export const withLast =
  (id: string): SignersChange =>
  signers => [...without(id)(signers), id];

/** One place earlier or later; whoever is no longer there stays away. */
export const moved =
  (id: string, by: 1 | -1): SignersChange =>
  signers => {
    const place = signers.indexOf(id);
    return place === -1 ? [...signers] : without(id)(signers).toSpliced(Math.max(0, place + by), 0, id);
  };

/** The departments that someone signs for, by name; one outside of those in use by its code. */
export function signsFor(
  { departments }: Pick<ReportSetup, 'departments'>,
  used: readonly UsedDepartment[],
  signatoryId: string,
): string {
  const codes = departments
    .filter(({ patientInvoiceReportSignatories: signers }) => signers.some(({ id }) => id === signatoryId))
    .map(({ code }) => code);
  const named = used.filter(({ code }) => codes.includes(code)).map(({ name }) => name);
  const others = codes.filter(code => !used.some(department => department.code === code));
  return [...named, ...others].join(', ') || 'No department';
}

/** Why someone signs nothing new; null for whoever signs. */
export function stateOf({ retiredAt, staffDeactivated }: Signatory): 'Retired' | 'Deactivated' | null {
  if (retiredAt !== null) return 'Retired';
  return staffDeactivated ? 'Deactivated' : null;
}

export const signCount = (signers: number): string => {
  if (signers === 0) return 'Nobody signs';
  return count(signers, 'signs', 'sign');
};

/** Those who sign first, each group by name. */
export const inOrder = (signatories: readonly Signatory[]): Signatory[] =>
  [...signatories].sort((a, b) => Number(stateOf(a) !== null) - Number(stateOf(b) !== null) || a.name.localeCompare(b.name));
