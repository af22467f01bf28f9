// Describes a record's entries in the audit log in words.
import type { AuditEntry } from '@orvane/contracts';
import { isObject, ownValue } from '@orvane/domain';
import { formatRupees } from '../words/money-text.ts';

/**
 * Actions that are missing here still get readable words from `actionWords`.
 */
const ACTIONS: Readonly<Record<string, string>> = {
  'catalog-test.enabled': 'Added from the master catalog',
  'catalog-test.created': 'Made',
  'catalog-test.saved': 'Changed',
  'catalog-test.active-changed': 'Turned on or off',
  'catalog-test.default-source-changed': 'Moved where it runs',
  'test-source-rate.added': 'A cost added',
  'equipment.created': 'Added',
  'equipment.saved': 'Changed',
  'staff.created': 'Added',
  'staff.updated': 'Changed',
  'staff.deactivated': 'Deactivated',
  'staff.reactivated': 'Reactivated',
  'staff-login.created': 'Given a login',
  'staff.password-reset': 'Password reset',
  'staff-role.created': 'Made',
  'staff-role.updated': 'Changed',
  'staff-role.limits-changed': 'Limits changed',
};

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);

/**
 * For an action without an entry, dots and hyphens become spaces: 'staff-login-pin.set' gives
 * "Staff login pin set".
 */
export const actionWords = (action: string): string => ownValue(ACTIONS, action) ?? capital(action.replace(/[.-]/g, ' '));

/** Converts a field's name to words: `pricePaise` becomes "Price", `defaultSourceId` becomes "Default source". */
export function label(key: string): string {
  // The unit or id ending goes first, then a space is put before each inner capital:
  // `discountLimitBp` becomes `discountLimit`, then "discount Limit".
  const words = key.replace(/(Paise|Bp|Ids?)$/, '').replace(/([a-z])([A-Z])/g, '$1 $2');
  return capital(words.toLowerCase());
}

/**
 * A list of four texts is written out; one of five is shown as "changed".
 */
const LISTED_UP_TO = 4;
/**
 * Also serves as a marker: `changeLines` compares texts with it to leave out empty fields.
 */
const NOTHING = '—';

export function valueText(key: string, value: unknown): string {
  // Must come before the general check for null, which would show a dash. For this field null
  // means that there is no limit.
  if (value === null && key === 'refundLimitPaise') return 'No limit';
  // Zero and false are not listed here, so they are shown as values.
  if (value === undefined || value === null || value === '') return NOTHING;
  if (typeof value === 'number' && key.endsWith('Paise')) return formatRupees(value);
  // Hundredths of a percent: 1250 gives "12.5%".
  if (typeof value === 'number' && key.endsWith('Bp')) return `${value / 100}%`;
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  if (typeof value === 'string' || typeof value === 'number') return String(value);
  const isShortList = Array.isArray(value) && value.length <= LISTED_UP_TO && value.every(item => typeof item === 'string');
  return isShortList ? value.join(', ') : 'changed';
}

/**
 * A list has no named fields, so it is treated like a missing record. If `before` is a list, the
 * fields of `after` are described as new.
 */
const fieldsOf = (record: unknown) => (isObject(record) && !Array.isArray(record) ? record : null);

/** Whether the field contains ids. The record's history doesn't show ids, because they mean nothing to the user. */
const isQuiet = (key: string) => /^id$|Ids?$/.test(key);

type Change = Pick<AuditEntry, 'before' | 'after' | 'valuesWithheld' | 'reason'>;

/** Describes what an audit entry changed, with one line per field. */
export function changeLines({ before, after, valuesWithheld, reason }: Change): string[] {
  // Returns before the reason is added, so an entry with hidden values doesn't show its reason
  // either.
  if (valuesWithheld) return ['Values hidden: you may not see them.'];
  const [old, now] = [fieldsOf(before), fieldsOf(after)];
  const lines = reason ? [`Reason: ${reason}`] : [];
  // The set drops duplicates and keeps the order: the old record's fields first, then those found
  // only in the new one.
  for (const key of new Set([...Object.keys(old ?? {}), ...Object.keys(now ?? {})])) {
    if (isQuiet(key)) continue;
    // A missing record or field gives undefined here, which `valueText` turns into the dash.
    const [was, is] = [valueText(key, old?.[key]), valueText(key, now?.[key])];
    if (!old) {
      if (is !== NOTHING) lines.push(`${label(key)}: ${is}`);
    } else if (!now) {
      lines.push(`${label(key)}: ${was}, removed`);
    } else if (JSON.stringify(old[key]) !== JSON.stringify(now[key]) && [was, is].some(text => text !== NOTHING)) {
      // Needs a difference and at least one side with text. A `note` that goes from missing to
      // null differs in JSON, but both sides are dashes, so it gets no line.
      lines.push(`${label(key)}: ${was} → ${is}`);
    }
  }
  return lines;
}
