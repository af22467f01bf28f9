import { Hint, Section, TextAreaField, TextField } from '@orvane/ui-kit';
import { type Contact, type ContactKey, FIELD } from './use-contact.ts';

type ContactSectionProps<Key extends ContactKey> = {
  contact: Contact<Key>;
  /** The id of the form that Enter submits, if these fields are outside of it. */
  form?: string;
};

/** The contact details of a client, vendor or doctor, such as phone and email. */
export const ContactSection = <Key extends ContactKey>({ contact: { keys, values, set }, form }: ContactSectionProps<Key>) => (
  <Section title="Contact" hint={<Hint label="Contact">All optional. Saved online only; lab computers don’t keep them.</Hint>}>
    <div className="grid gap-3 sm:grid-cols-2">
      {keys.map(key => {
        const field = FIELD[key];
        const kind = 'kind' in field ? field.kind : undefined;
        const box = { label: field.label, value: values[key], maxLength: field.max };
        return kind === 'lines' ? (
          <TextAreaField key={key} {...box} rows={2} className="sm:col-span-2" onChange={event => set(key, event.target.value)} />
        ) : (
          <TextField key={key} {...box} form={form} inputMode={kind} onChange={event => set(key, event.target.value)} />
        );
      })}
    </div>
  </Section>
);
