// The lab's settings as their form holds them, and what of them is sent.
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
import { sameContent } from '../../records/same-content.ts';

/** The least number of boxes for the address. */
export const ADDRESS_LINES = 4;

/** Each line of the address is a field of its own, so that two people can each change another one. */
type AddressField = `addressLine${number}`;

/** All as typed. */
export type SettingsFields = {
  days: string;
  minutes: string;
  timeZone: string;
  atRisk: string;
  /** Empty keeps everything. */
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

/** From the first line to the last. */
export const addressFields = (fields: Changes): AddressField[] =>
  Object.keys(fields)
    .filter((key): key is AddressField => key.startsWith('addressLine'))
    .sort();

const DETAILS = ['labName', 'phone', 'email', 'registrationNumber'] as const;
const COMPUTER_SETTINGS = ['days', 'minutes', 'timeZone', 'atRisk', 'months'] as const;

export const detailsChanged = (changes: Changes): boolean =>
  DETAILS.some(key => key in changes) || addressFields(changes).length > 0;

export const computersChanged = (changes: Changes, read: SettingsFields): boolean =>
  COMPUTER_SETTINGS.some(key => key in changes && (key !== 'months' || changes.months?.trim() !== read.months));

type Range = { min: number; max: number };

/** Null for anything but digits, and for a number out of range. */
export function wholeNumber(text: string, { min, max }: Range): number | null {
  const digits = text.trim();
  if (!/^\d+$/.test(digits)) return null;
  const value = Number(digits);
  return value >= min && value <= max ? value : null;
}

const between = (what: string, { min, max }: Range) => `${what} must be a whole number between ${min} and ${max}`;

export const NO_LAB_NAME = 'Enter the lab’s name: it heads the letterhead.';

/** Why the computer settings can't be saved. */
export function computersProblem({ days, minutes, atRisk, months }: SettingsFields): string | null {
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
 * What is sent to change the computer settings: the days and minutes always, the rest only where it was changed. `now` is how
 * the server has them at this moment, since another administrator may have changed what this form did not.
 */
export function computerSettings(typed: SettingsFields, changes: Changes, now: SettingsResponse): SettingsRequest {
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

/** The lab's details as they are now, with what was typed over them since `read`. */
export function labDetails(changes: Changes, read: SettingsFields, now: SettingsResponse): LabDetails {
  const { labName, phone, email, registrationNumber } = { ...fieldsOf(now), ...changes };
  const addressLines = addressOver(changes, read, now.labDetails?.addressLines ?? []);
  return { labName, addressLines, phone, email, registrationNumber };
}

const linesOf = (fields: Changes) => addressFields(fields).map(field => fields[field] ?? '');

/** The lab's details as the form shows them. */
export function typedDetails(typed: SettingsFields): LabDetails {
  const { labName, phone, email, registrationNumber } = typed;
  return { labName, addressLines: linesOf(typed), phone, email, registrationNumber };
}

/**
 * The lines as the form shows them. Where someone else has changed the address since it was read, each typed line goes over the words
 * that it was typed over, wherever they stand by now: no line is stored blank, so that another may have its place.
 */
function addressOver(changes: Changes, read: SettingsFields, now: readonly string[]): string[] {
  const known = linesOf(read);
  const shown = { ...read, ...changes };
  const wanted = linesOf(shown).filter(isNotBlank);
  // An earlier try whose answer was lost may have stored them already.
  if (sameContent(now, known.filter(isNotBlank)) || sameContent(now, wanted)) return wanted;

  const lines = now.map(text => ({ text, was: text }));
  for (const [at, field] of addressFields(shown).entries()) {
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
