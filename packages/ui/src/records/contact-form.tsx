import { KeyBar, letterOf, SaveBar, SectionCards } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, useEffect, useId } from 'react';
import { inSide, type Place } from '../look/page-slots.tsx';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useDraft } from '../saving/use-draft.ts';
import { ContactSection } from './contact-fields.tsx';
import type { useChange } from './use-change.ts';
import type { Contact, ContactKey } from './use-contact.ts';
import type { useRecordForm } from './use-record-form.ts';

type ContactFormProps<Fields extends object, Key extends ContactKey> = {
  label: string;
  /** The state of the fields that `children` draws: all except the contact fields. */
  fields: ReturnType<typeof useRecordForm<Fields>>;
  contact: Contact<Key>;
  change: ReturnType<typeof useChange>;
  isNew: boolean;
  canChange: boolean;
  /** Saves the record. `isTypedOn` returns whether more was typed while saving. */
  save: (isTypedOn: () => boolean) => Promise<unknown>;
  onCancel: () => void;
  onDraft: ReportDraft;
  /**
   * Elements beside the form: `side` shows the contact fields, and `saveSide` shows the save bar. Without these elements, both
   * are shown inside the form.
   */
  side?: Place;
  saveSide?: Place;
  children: ReactNode;
};

/** The form of a client, vendor or doctor: its own fields, the contact details and a save bar. Ctrl+S saves too. */
export function ContactForm<Fields extends object, Key extends ContactKey>(props: ContactFormProps<Fields, Key>) {
  const { label, fields, contact, change, isNew, canChange, onCancel, onDraft, side, saveSide, children } = props;
  const { run, submit, busy, problem, setProblem } = change;
  const form = useId();
  const isChanged = fields.changed || contact.changed;
  const canSave = canChange && (isNew || isChanged);
  const isTypedOn = () => fields.isTypedSince(fields.values) || contact.isTypedSince(contact.values);
  useDraft(onDraft, isChanged);
  const save = () => props.save(isTypedOn);
  // While changes are disabled, another message above the form gives the reason. So an older error message is removed.
  useEffect(() => {
    if (!canChange) setProblem(null);
  }, [canChange, setProblem]);

  function takeSaveKey(event: KeyboardEvent<HTMLFormElement>) {
    if (letterOf(event) !== 's' || !(event.ctrlKey || event.metaKey) || event.altKey) return;
    // Without this, Ctrl+S would open the browser's dialog for saving the page as a file.
    event.preventDefault();
    if (canSave && !event.repeat) run(save);
  }

  return (
    <form
      id={form}
      aria-label={label}
      noValidate
      onSubmit={event => (canSave ? submit(event, save) : event.preventDefault())}
      onKeyDown={takeSaveKey}
      className="flex flex-1 flex-col gap-4"
    >
      <KeyBar label="Form keys" keys={canSave ? [{ key: 'Ctrl+S', text: 'Save' }] : []} />
      <fieldset disabled={!canChange} className="grid min-w-0 gap-4">
        <SectionCards>
          {children}
          {inSide(
            <fieldset disabled={!canChange} className="min-w-0">
              <ContactSection contact={contact} form={form} />
            </fieldset>,
            side,
          )}
        </SectionCards>
      </fieldset>
      {canChange &&
        inSide(
          <SaveBar
            form={form}
            busy={busy}
            dirty={isChanged}
            isNew={isNew}
            problem={problem}
            onCancel={onCancel}
            onDiscard={() => {
              fields.discard();
              contact.reset();
              setProblem(null);
            }}
          />,
          saveSide,
        )}
    </form>
  );
}
