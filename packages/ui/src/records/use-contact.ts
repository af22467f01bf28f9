// The contact fields of clients, vendors and referring doctors, as part of their forms.
import { useRecordForm } from './use-record-form.ts';

type FieldLook = { label: string; max: number; kind?: 'tel' | 'email' | 'lines' };

export const FIELD = {
  contactPerson: { label: 'Contact person', max: 120 },
  phone: { label: 'Phone', max: 50, kind: 'tel' },
  alternatePhone: { label: 'Alternate phone', max: 50, kind: 'tel' },
  email: { label: 'Email', max: 254, kind: 'email' },
  address: { label: 'Address', max: 500, kind: 'lines' },
  note: { label: 'Note', max: 500, kind: 'lines' },
  qualification: { label: 'Qualification', max: 120 },
  registrationNumber: { label: 'Registration number', max: 50 },
} satisfies Record<string, FieldLook>;

export type ContactKey = keyof typeof FIELD;

/** The contact fields of clients and vendors, in the order of the form. */
export const BUSINESS_CONTACT = ['contactPerson', 'phone', 'alternatePhone', 'email', 'address', 'note'] as const;
/** The contact fields of referring doctors, in the order of the form. */
export const PATIENT_INVOICE_DOCTOR_CONTACT = [
  'qualification',
  'registrationNumber',
  'phone',
  'alternatePhone',
  'email',
  'address',
  'note',
] as const;

export const EMAIL_PROBLEM = 'Enter the email as name@example.com, or leave it empty.';

const looksLikeEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

const recordOf = <Key extends ContactKey, Value>(keys: readonly Key[], textOf: (key: Key) => Value) =>
  Object.fromEntries(keys.map(key => [key, textOf(key)])) as Record<Key, Value>;

type ContactOf<Key extends ContactKey> = { readonly [K in Key]?: string | null };

/** The state of a form's contact fields. `row` is the saved record, or null for a new one. */
export function useContact<Key extends ContactKey>(keys: readonly Key[], row: ContactOf<Key> | null) {
  const { values, changes, changed, set, discard, settle, isTypedSince } = useRecordForm(recordOf(keys, key => row?.[key] ?? ''));
  const email = ('email' in values ? String(values.email) : '').trim();
  return {
    keys,
    values,
    changed,
    /** The error that prevents saving, or null. */
    problem: email === '' || looksLikeEmail(email) ? null : EMAIL_PROBLEM,
    /**
     * Returns all fields to save. Empty fields are null, because the server keeps the old text of missing fields. Unchanged
     * fields come from `now`, the server's current record.
     */
    saved: (now: ContactOf<Key> | null) => recordOf(keys, key => (changes[key] ?? now?.[key] ?? '').trim() || null),
    set: (key: Key, text: string) => set({ [key]: text } as Partial<Record<Key, string>>),
    reset: discard,
    /**
     * Call this when the record was reloaded after a save, with the `values` that were sent. Fields that were edited after
     * sending keep their text. The others show the server's values.
     */
    settle,
    isTypedSince,
  };
}

export type Contact<Key extends ContactKey = ContactKey> = ReturnType<typeof useContact<Key>>;
