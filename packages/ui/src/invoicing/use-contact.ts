// The ways to reach a client, a vendor or a referring doctor, typed in the form of the record that they belong to.
import { useRecordForm } from '../records/use-record-form.ts';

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

/** A client's or a vendor's, in the order of their boxes. */
export const BUSINESS_CONTACT = ['contactPerson', 'phone', 'alternatePhone', 'email', 'address', 'note'] as const;
/** A referring doctor's. */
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

/** The contact part of one form; `row` is the record that it opened on, null for a new one. */
export function useContact<Key extends ContactKey>(keys: readonly Key[], row: ContactOf<Key> | null) {
  const { values, changes, changed, set, discard, settle, isTypedSince } = useRecordForm(recordOf(keys, key => row?.[key] ?? ''));
  const email = ('email' in values ? String(values.email) : '').trim();
  return {
    keys,
    values,
    changed,
    /** Stops the form's save. */
    problem: email === '' || looksLikeEmail(email) ? null : EMAIL_PROBLEM,
    /**
     * What a save carries: every field, so that one emptied here is emptied on the server. What nobody typed in stays as in
     * `now`, the record as the server has it by then.
     */
    saved: (now: ContactOf<Key> | null) => recordOf(keys, key => (changes[key] ?? now?.[key] ?? '').trim() || null),
    set: (key: Key, text: string) => set({ [key]: text } as Partial<Record<Key, string>>),
    reset: discard,
    /** As in `useRecordForm`, with the `values` that were sent. */
    settle,
    isTypedSince,
  };
}

export type Contact<Key extends ContactKey = ContactKey> = ReturnType<typeof useContact<Key>>;
