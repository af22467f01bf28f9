// Converts the lab's settings to the texts of their form, and the typed changes to the request that saves them.
import {
  isNotBlank,
  KEEP_MONTHS_RANGE,
  type LabDetails,
  LOCK_MINUTES_RANGE,
  OFFLINE_DAYS_RANGE,
  type SettingsRequest,
  type SettingsResponse,
  SLO_AT_RISK_PERCENT_RANGE,
} from '@orvane/contracts';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';

/** The smallest number of boxes for address lines. A longer address gets more. */
export const ADDRESS_LINES = 4;

/** Each address line is a form field of its own, so that two people can change different lines at the same time. */
type AddressField = `addressLine${number}`;

/** The texts in the settings form, as typed. */
export type SettingsFields = {
  days: string;
  minutes: string;
  timeZone: string;
  atRisk: string;
  /** The number of months that finished work is kept on the computers. An empty text keeps everything. */
  months: string;
  labName: string;
  [line: AddressField]: string;
  phone: string;
  email: string;
  registrationNumber: string;
};

export function fieldsOf(settings: SettingsResponse): SettingsFields {
  const { offlineDays, lockMinutes, timeZone, sloAtRiskPercent, keepMonths, labDetails } = settings;
  const lines = labDetails?.addressLines ?? [];
  return {
    days: String(offlineDays),
    minutes: String(lockMinutes),
    timeZone,
    atRisk: String(sloAtRiskPercent),
    months: keepMonths === null ? '' : String(keepMonths),
    labName: labDetails?.labName ?? '',
    ...Object.fromEntries(
      Array.from({ length: Math.max(ADDRESS_LINES, lines.length) }, (_, at) => [`addressLine${at + 1}`, lines[at] ?? '']),
    ),
    phone: labDetails?.phone ?? '',
    email: labDetails?.email ?? '',
    registrationNumber: labDetails?.registrationNumber ?? '',
  };
}

type Changes = Partial<SettingsFields>;

export const addressLineKeys = (fields: Changes): AddressField[] =>
  Object.keys(fields)
    .filter((key): key is AddressField => key.startsWith('addressLine'))
    .sort();

const DETAILS = ['labName', 'phone', 'email', 'registrationNumber'] as const;
const COMPUTER_SETTINGS = ['days', 'minutes', 'timeZone', 'atRisk', 'months'] as const;

export const hasLabDetailsChanges = (changes: Changes): boolean =>
  DETAILS.some(key => key in changes) || addressLineKeys(changes).length > 0;

export const hasComputerSettingsChanges = (changes: Changes, read: SettingsFields): boolean =>
  COMPUTER_SETTINGS.some(key => key in changes && (key !== 'months' || changes.months?.trim() !== read.months));

type Range = { min: number; max: number };

export function wholeNumber(text: string, { min, max }: Range): number | null {
  const digits = text.trim();
  if (!/^\d+$/.test(digits)) return null;
  const value = Number(digits);
  return value >= min && value <= max ? value : null;
}

const between = (what: string, { min, max }: Range) => `${what} must be a whole number between ${min} and ${max}`;

export const NO_LAB_NAME = 'Enter the lab’s name: it heads the letterhead.';

export function findComputerSettingsProblem({ days, minutes, atRisk, months }: SettingsFields): string | null {
  const wrong = [
    { text: days, range: OFFLINE_DAYS_RANGE, what: 'Days without the server' },
    { text: minutes, range: LOCK_MINUTES_RANGE, what: 'Minutes before locking' },
    { text: atRisk, range: SLO_AT_RISK_PERCENT_RANGE, what: 'At-risk percent' },
  ].find(({ text, range }) => wholeNumber(text, range) === null);
  if (wrong) return `${between(wrong.what, wrong.range)}.`;
  if (months.trim() === '' || wholeNumber(months, KEEP_MONTHS_RANGE) !== null) return null;
  return `${between('Months kept', KEEP_MONTHS_RANGE)}, or blank to keep everything.`;
}

/**
 * Another administrator may have changed settings since this form was loaded. So unchanged settings keep the server's current
 * values (`now`).
 */
export function buildComputerSettings(typed: SettingsFields, changes: Changes, now: SettingsResponse): SettingsRequest {
  const changed = (key: keyof SettingsFields) => key in changes;
  const keepMonths = wholeNumber(typed.months, KEEP_MONTHS_RANGE);
  return {
    offlineDays: changed('days') ? Number(typed.days) : now.offlineDays,
    lockMinutes: changed('minutes') ? Number(typed.minutes) : now.lockMinutes,
    ...(changed('timeZone') && { timeZone: typed.timeZone }),
    ...(changed('atRisk') && { sloAtRiskPercent: Number(typed.atRisk) }),
    ...(changed('months') && keepMonths !== now.keepMonths && { keepMonths }),
  };
}

/** Applies the typed changes to the lab's details that the server has now. `read` holds the form's texts as they were loaded. */
export function labDetails(changes: Changes, read: SettingsFields, now: SettingsResponse): LabDetails {
  const { labName, phone, email, registrationNumber } = { ...fieldsOf(now), ...changes };
  const addressLines = addressOver(changes, read, now.labDetails?.addressLines ?? []);
  return { labName, addressLines, phone, email, registrationNumber };
}

const linesOf = (fields: Changes) => addressLineKeys(fields).map(field => fields[field] ?? '');

export function typedLabDetails(typed: SettingsFields): LabDetails {
  const { labName, phone, email, registrationNumber } = typed;
  return { labName, addressLines: linesOf(typed), phone, email, registrationNumber };
}

/**
 * Applies the typed address lines to the server's current address, which someone else may have changed. Each line is found by its
 * old text, because it may have moved. Blank lines are removed.
 */
function addressOver(changes: Changes, read: SettingsFields, now: readonly string[]): string[] {
  const known = linesOf(read);
  const shown = { ...read, ...changes };
  const wanted = linesOf(shown).filter(isNotBlank);
  // Nothing needs to be merged if nobody else has changed the address, or if the server already has the typed lines.
  if (equalIgnoringEmptyFields(now, known.filter(isNotBlank)) || equalIgnoringEmptyFields(now, wanted)) return wanted;

  const lines = now.map(text => ({ text, was: text }));
  for (const [at, field] of addressLineKeys(shown).entries()) {
    const before = read[field];
    const text = changes[field];
    if (text === undefined) continue;
    const stands = before ? lines.find(({ was }) => was === before) : undefined;
    if (stands) stands.text = text;
    else if (!lines.some(line => line.text === text)) {
      const isOverNewer = before && !known.includes(lines[at]?.was ?? '');
      lines.splice(at, isOverNewer ? 1 : 0, { text, was: '' });
    }
  }
  return lines.map(({ text }) => text).filter(isNotBlank);
}
