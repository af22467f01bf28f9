// What an entry of the audit log changed: a patient's details under their own names, any other record's fields as they are.
import type { AuditEntry } from '@orvane/contracts';
import { isObject } from '@orvane/domain';
import { birthText, PATIENT_FIELDS } from '../patients/patient-text.ts';

export const WITHHELD = 'You don’t have permission to see patient details, so what changed isn’t shown.';

type Values = Readonly<Record<string, unknown>>;

/** One field; a side that doesn't have it is absent. */
export type FieldChange = { field: string; before?: string; after?: string };

const NONE = '—';

function text(value: unknown): string {
  if (value === null || value === undefined || value === '') return NONE;
  if (typeof value === 'string') return value;
  if (isObject(value) && 'value' in value && 'unit' in value) return `${text(value.value)} ${text(value.unit)}`;
  return JSON.stringify(value);
}

const isPart = (value: unknown): value is number | null => value === null || typeof value === 'number';

function birthIn(value: unknown): string {
  if (!isObject(value)) return NONE;
  const { year, month, day } = value;
  return typeof year === 'number' && isPart(month) && isPart(day) ? birthText({ year, month, day }) : NONE;
}

const isPatient = (value: unknown): value is Values => isObject(value) && typeof value.name === 'string' && 'sex' in value;

/** A patient's details within one side of an entry: changes carry them in several shapes. */
export function patientIn(side: unknown): Values | null {
  if (isPatient(side)) return side;
  if (!isObject(side)) return null;
  return [side.mine, side.payload, side.state, side.current].find(isPatient) ?? null;
}

type EntryChange = { kind: 'patient' | 'record'; fields: FieldChange[] };

export function changeOf({ targetType, before, after }: AuditEntry): EntryChange {
  const [old, now] = targetType === 'patient' ? [patientIn(before), patientIn(after)] : [null, null];
  if (old || now) {
    const textOf = (patient: Values, key: string) => (key === 'birth' ? birthIn(patient.birth) : text(patient[key]));
    const fields = PATIENT_FIELDS.map(([key, label]) => ({
      field: label,
      ...(old && { before: textOf(old, key) }),
      ...(now && { after: textOf(now, key) }),
    }));
    return { kind: 'patient', fields };
  }
  const [was, is] = [before, after].map(side => (isObject(side) && !Array.isArray(side) ? side : {}));
  const fields = [...new Set([...Object.keys(was ?? {}), ...Object.keys(is ?? {})])].map(field => ({
    field,
    ...(was && Object.hasOwn(was, field) && { before: text(was[field]) }),
    ...(is && Object.hasOwn(is, field) && { after: text(is[field]) }),
  }));
  return { kind: 'record', fields };
}

/** What follows the field's name. */
export function changeWords({ before, after }: FieldChange): string {
  if (before === undefined) return after ?? NONE;
  return after === undefined ? `${before}, removed` : `${before} → ${after}`;
}

/** A patient's whole details are on both sides: a line tells only what is new. */
const isNews = ({ before, after }: FieldChange) => (before === undefined ? after !== NONE : before !== after);

/** On one line. */
export function changedText(entry: AuditEntry): string {
  const reason = entry.reason ? [`Reason: ${entry.reason}`] : [];
  if (entry.valuesWithheld) return [...reason, WITHHELD].join(' · ');
  const { kind, fields } = changeOf(entry);
  const told = kind === 'patient' ? fields.filter(isNews) : fields;
  return [...reason, ...told.map(change => `${change.field}: ${changeWords(change)}`)].join(' · ');
}
