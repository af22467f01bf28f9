// Describes what an entry of the audit log changed. Patient details have the labels of the patient form; other records show their
// field names.
import type { AuditEntry } from '@orvane/contracts';
import { isObject } from '@orvane/domain';
import { birthText, PATIENT_FIELDS } from '../patients/patient-text.ts';

export const WITHHELD = 'You don’t have permission to see patient details, so what changed isn’t shown.';

type Values = Readonly<Record<string, unknown>>;

/** The change of one field. `before` is missing if the change added the field, and `after` if it removed the field. */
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

/**
 * Finds the patient's details in the `before` or `after` value of an entry in the audit log. Different kinds of change store them
 * under different keys.
 */
export function patientIn(side: unknown): Values | null {
  if (isPatient(side)) return side;
  if (!isObject(side)) return null;
  return [side.mine, side.payload, side.state, side.current].find(isPatient) ?? null;
}

type EntryChange = { kind: 'patient' | 'record'; fields: FieldChange[] };

export function listFieldsBeforeAndAfter({ targetType, before, after }: AuditEntry): EntryChange {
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

/** The text that follows the name of a changed field, such as "98 → 99". */
export function changeWords({ before, after }: FieldChange): string {
  if (before === undefined) return after ?? NONE;
  return after === undefined ? `${before}, removed` : `${before} → ${after}`;
}

/** Returns true if a field of a patient has changed. The audit log also contains the unchanged fields. */
const isNews = ({ before, after }: FieldChange) => (before === undefined ? after !== NONE : before !== after);

/**
 * The reason and the changes of an entry, in one line of text. If the user isn't allowed to see the changes, the text says so.
 */
export function changedText(entry: AuditEntry): string {
  const reason = entry.reason ? [`Reason: ${entry.reason}`] : [];
  if (entry.valuesWithheld) return [...reason, WITHHELD].join(' · ');
  const { kind, fields } = listFieldsBeforeAndAfter(entry);
  const told = kind === 'patient' ? fields.filter(isNews) : fields;
  return [...reason, ...told.map(change => `${change.field}: ${changeWords(change)}`)].join(' · ');
}
