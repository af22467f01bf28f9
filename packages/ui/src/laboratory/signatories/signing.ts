// Rules and texts for who signs the reports of which department.
import type { CatalogTest, Department, PatientInvoiceReportSignatorySummary, ReportSetup } from '@orvane/contracts';
import { count } from '../../words/count.ts';

export type UsedDepartment = Pick<Department, 'code' | 'name'>;

export type Signatory = PatientInvoiceReportSignatorySummary;

const byText = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/**
 * Returns the departments of the tests that the lab offers, in the catalog's order. Unknown departments come last, with their
 * code as the name.
 */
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

/** The ids of a department's signatories, in the order in which they are printed. */
export const listDepartmentSignatoryIds = ({ departments }: Pick<ReportSetup, 'departments'>, code: string): string[] =>
  departments.find(department => department.code === code)?.patientInvoiceReportSignatories.map(({ id }) => id) ?? [];

/**
 * A function that changes a department's list of signatories. It receives the server's current list, which may differ from the
 * one on the screen.
 */
export type SignersChange = (signers: readonly string[]) => string[];

export const removeSigner =
  (id: string): SignersChange =>
  signers =>
    signers.filter(one => one !== id);

export const addSignerLast =
  (id: string): SignersChange =>
  signers => [...removeSigner(id)(signers), id];

/** Moves a signatory one place earlier or later. Changes nothing if the signatory is no longer in the list. */
export const moveSigner =
  (id: string, by: 1 | -1): SignersChange =>
  signers => {
    const place = signers.indexOf(id);
    return place === -1 ? [...signers] : removeSigner(id)(signers).toSpliced(Math.max(0, place + by), 0, id);
  };

/** Lists the names of the departments for which a signatory signs. If a department isn't in use, its code is listed instead. */
export function signedDepartmentsText(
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

/** Why someone can't sign new reports, or null if they can. */
export function stateOf({ retiredAt, staffDeactivated }: Signatory): 'Retired' | 'Deactivated' | null {
  if (retiredAt !== null) return 'Retired';
  return staffDeactivated ? 'Deactivated' : null;
}

export const signCount = (signers: number): string => {
  if (signers === 0) return 'Nobody signs';
  return count(signers, 'signs', 'sign');
};

/** Sorts signatories by name. Those who can't sign new reports come last. */
export const sortSignatories = (signatories: readonly Signatory[]): Signatory[] =>
  [...signatories].sort((a, b) => Number(stateOf(a) !== null) - Number(stateOf(b) !== null) || a.name.localeCompare(b.name));
