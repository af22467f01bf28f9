/*
 * Draws the inputs for contact details, either in a plain fieldset or in a titled section. Both
 * wrappers hand the same contact object to one grid, which reads the values from it and passes
 * every edit to its set function, so no state is kept here.
 */
import { Hint, Section, TextAreaField, TextField } from '@orvane/ui-kit';
import { type Contact, type ContactKey, FIELD } from './use-contact.ts';

export const CONTACT_NOTE = 'All optional. Saved online only; lab computers don’t keep them.';

type ContactProps<Key extends ContactKey> = { contact: Contact<Key> };

/** For a form that stands alone in one column. */
export function ContactFields<Key extends ContactKey>({ contact }: ContactProps<Key>) {
  return (
    <fieldset className="grid min-w-0 gap-3">
      <legend className="text-lead font-semibold">Contact</legend>
      <p className="text-small text-muted">{CONTACT_NOTE}</p>
      <ContactGrid contact={contact} />
    </fieldset>
  );
}

/** For the form of an open record. */
export function ContactSection<Key extends ContactKey>({ contact }: ContactProps<Key>) {
  return (
    <Section title="Contact" hint={<Hint label="Contact">{CONTACT_NOTE}</Hint>}>
      <ContactGrid contact={contact} />
    </Section>
  );
}

export function ContactGrid<Key extends ContactKey>({ contact: { keys, values, set } }: ContactProps<Key>) {
  return (
    <div className="grid gap-3 sm:grid-cols-2">
      {keys.map(key => {
        const field = FIELD[key];
        // Some entries may have no kind, so the `in` check has to come before the property is
        // read.
        const kind = 'kind' in field ? field.kind : undefined;
        const box = { label: field.label, value: values[key], maxLength: field.max };
        // The kind 'lines' gives a two-row box across both columns. Another kind becomes the
        // inputMode, and undefined leaves that unset.
        return kind === 'lines' ? (
          <TextAreaField key={key} {...box} rows={2} className="sm:col-span-2" onChange={event => set(key, event.target.value)} />
        ) : (
          <TextField key={key} {...box} inputMode={kind} onChange={event => set(key, event.target.value)} />
        );
      })}
    </div>
  );
}
