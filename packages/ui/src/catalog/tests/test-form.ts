// Converts a test to the values of its form fields, and back to the content that is saved.
import type {
  CatalogParameter,
  CatalogTest,
  CatalogTestContent,
  CatalogTestSaveRequest,
  Department,
  Fasting,
  LabRule,
} from '@orvane/contracts';
import { problemWords } from '../content-problems.ts';
import { paiseOf, rupeesOf } from '../price-text.ts';
import { TURNAROUND_HELP, turnaroundOf, turnaroundParts } from '../turnaround.ts';

export type TestForm = {
  name: string;
  departmentCode: string;
  shortCode: string;
  sampleType: string;
  turnaroundHours: string;
  turnaroundMins: string;
  /** The price in rupees, as typed. */
  price: string;
  /** The other names of the test, one on each line. */
  aliases: string;
  /** Whether the patient must fast. An empty text means that nothing is stated. */
  fasting: Fasting | '';
  preparation: string;
  container: string;
  parameters: CatalogParameter[];
};

export const BLANK: TestForm = {
  name: '',
  departmentCode: '',
  shortCode: '',
  sampleType: '',
  turnaroundHours: '',
  turnaroundMins: '',
  price: '',
  aliases: '',
  fasting: '',
  preparation: '',
  container: '',
  parameters: [],
};

export const FASTING_OPTIONS: readonly { value: Fasting | ''; label: string }[] = [
  { value: '', label: 'Not stated' },
  { value: 'none', label: 'Not needed' },
  { value: 'preferred', label: 'Preferred' },
  { value: 'required', label: 'Required' },
];

const aliasLines = (aliases: readonly string[] | undefined): string => (aliases ?? []).join('\n');

export function formOf({ content, pricePaise }: Pick<CatalogTest, 'content' | 'pricePaise'>): TestForm {
  const { hours, minutes } = turnaroundParts(content.sloMinutes);
  return {
    name: content.name,
    departmentCode: content.departmentCode,
    shortCode: content.shortCode,
    sampleType: content.sampleType,
    turnaroundHours: hours,
    turnaroundMins: minutes,
    price: rupeesOf(pricePaise),
    aliases: aliasLines(content.aliases),
    fasting: content.fasting ?? '',
    preparation: content.preparation ?? '',
    container: content.container ?? '',
    parameters: content.parameters,
  };
}

/** Returns the typed names without blank lines and repeated names. Upper and lower case count as the same. */
export function aliasesOf(typed: string): string[] {
  const names = typed
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);
  const lower = names.map(name => name.toLowerCase());
  return names.filter((_, index) => lower.indexOf(lower[index] ?? '') === index);
}

const MOST_ALIASES = 20;
const LONGEST_ALIAS = 100;

export function aliasProblemOf(typed: string): 'TOO_MANY_ALIASES' | 'ALIAS_TOO_LONG' | null {
  const names = aliasesOf(typed);
  if (names.length > MOST_ALIASES) return 'TOO_MANY_ALIASES';
  return names.some(name => name.length > LONGEST_ALIAS) ? 'ALIAS_TOO_LONG' : null;
}

type SentContent = CatalogTestSaveRequest['content'];

/** Removes the time of the verification and the person who verified the rule, because the server sets both. */
const sentRule = ({ verifiedAt: _, verifiedBy: __, ...rule }: LabRule) => rule;

/** Trims the names of the parameters, as the server does when it saves them. */
export const trimParameterNames = (parameters: readonly CatalogParameter[]): CatalogParameter[] =>
  parameters.map(parameter => ({ ...parameter, name: parameter.name.trim() }));

export function buildTestRequest(
  form: TestForm,
  departmentCode: string,
): { content: SentContent; pricePaise: number } | { problem: string } {
  const pricePaise = paiseOf(form.price);
  if (typeof pricePaise !== 'number') return { problem: 'The price is in rupees, such as 420 or 420.50.' };
  const aliasProblem = aliasProblemOf(form.aliases);
  if (aliasProblem) return { problem: problemWords(aliasProblem) };
  if (form.name.trim() === '') return { problem: 'Enter the test’s name.' };
  const sloMinutes = turnaroundOf({ hours: form.turnaroundHours, minutes: form.turnaroundMins });
  if (sloMinutes === undefined) return { problem: TURNAROUND_HELP };
  return {
    pricePaise,
    content: {
      name: form.name.trim(),
      departmentCode,
      shortCode: form.shortCode.trim(),
      sampleType: form.sampleType.trim(),
      sloMinutes,
      aliases: aliasesOf(form.aliases),
      fasting: form.fasting || null,
      preparation: form.preparation.trim(),
      container: form.container.trim(),
      entryOrder: null,
      parameters: trimParameterNames(form.parameters).map(({ rules, ...parameter }) => ({
        ...parameter,
        rules: rules.map(sentRule),
      })),
    },
  };
}

/**
 * The form has no field for the order in which results are entered. So this order is taken from the server's current version
 * (`held`), without the parameters that the user removed.
 */
export function withEntryOrder(content: SentContent, held: CatalogTestContent): SentContent {
  const codes = new Set(content.parameters.map(({ code }) => code));
  return { ...content, entryOrder: held.entryOrder?.filter(code => codes.has(code)) ?? null };
}

export type DepartmentChoice = Pick<Department, 'code' | 'name' | 'retiredAt'>;

/** The departments to choose from. Retired departments are left out, except the test's own department. */
export function departmentOptions(departments: readonly DepartmentChoice[], own: string): { value: string; label: string }[] {
  const offered = departments
    .filter(({ code, retiredAt }) => retiredAt === null || code === own)
    .map(({ code, name }) => ({ value: code, label: name }));
  return own === '' || offered.some(({ value }) => value === own) ? offered : [...offered, { value: own, label: own }];
}
