/*
 * Edits the options of the plain letterhead and saves them as part of the lab's settings.
 * `fieldsOf` turns the nested options into flat form fields, and `save` builds the nested form
 * again. A save first reads the settings anew, lays the user's changes over them, sends the
 * result, and then tells the form which values were sent. The parent receives the saved settings
 * and passes them back in as props.
 */
import type { LabDetails, LetterheadOptions, SettingsResponse } from '@orvane/contracts';
import { DEFAULT_LETTERHEAD_OPTIONS } from '@orvane/contracts/shared';
import type { Bridge } from '@orvane/requests';
import { Button, CheckboxGroup, Notice, Surface, TextAreaField, useOnDialogOpened } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { useChange } from '../../records/use-change.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';

/**
 * The same keys name the ticks in the form's values, so `values[value]` below finds the tick for
 * each entry of `SHOWN`.
 */
type Detail = keyof LetterheadOptions['show'];

/** The details that the plain letterhead can print under the lab's name. */
const SHOWN: readonly { value: Detail; label: string; text: (details: LabDetails) => string }[] = [
  { value: 'address', label: 'Address', text: ({ addressLines }) => addressLines.join(', ') },
  { value: 'phone', label: 'Phone', text: ({ phone }) => phone },
  { value: 'email', label: 'Email', text: ({ email }) => email },
  { value: 'registrationNumber', label: 'Registration number', text: ({ registrationNumber }) => registrationNumber },
];

/**
 * Limits the footer in characters. Only the text box applies it, and `save` doesn't check the
 * length again.
 */
const FOOTER_MAX = 1000;

/**
 * Puts the ticks and the footer side by side, so that each tick counts as a change of its own. For
 * example, `{ show: { phone: true, … }, footerText: 'Hi' }` becomes `{ phone: true, …, footerText:
 * 'Hi' }`. A lab that has no saved options gets the defaults.
 */
const fieldsOf = ({ letterheadOptions }: Pick<SettingsResponse, 'letterheadOptions'>) => {
  const { show, footerText } = letterheadOptions ?? DEFAULT_LETTERHEAD_OPTIONS;
  return { ...show, footerText };
};

type LetterheadFormProps = {
  settings: SettingsResponse;
  canChange: boolean;
  api: Pick<Bridge, 'getSettings' | 'saveSettings'>;
  /**
   * Receives the settings as the server returned them, not as they were sent.
   */
  onSaved: (settings: SettingsResponse) => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** The form for choosing what the plain letterhead prints: the details under the lab's name, and the footer. */
export function LetterheadForm({ settings, canChange, api, onSaved, onDraft, onFailure }: LetterheadFormProps) {
  const { labDetails, logo } = settings;
  const form = useRecordForm(fieldsOf(settings));
  const { values, changed } = form;
  const { run, busy, problem } = useChange(onFailure);
  const kept = useFocusKeepingProps(busy);
  // Stays true while the user edits. The message also needs `changed` to be false, so it
  // disappears at the first edit and returns if the edit is undone.
  const [wasSaved, setWasSaved] = useState(false);
  useOnDialogOpened(() => setWasSaved(false));
  useDraft(onDraft, changed);

  async function save() {
    // The user can go on typing during the two requests below. The form must settle on the values
    // from the moment of submitting, or the later typing would count as saved.
    const sent = values;
    // Fields that the user didn't change are sent as the server has them now. Otherwise this form would undo changes made since
    // it opened.
    const now = await api.getSettings();
    // This form doesn't show these two settings, but they are sent along with the options, so they
    // go back just as they were read.
    const { offlineDays, lockMinutes } = now;
    // The later spread wins. If the server now has phone off and email off, and the user ticked
    // only email, `form.changes` holds just `email: true`, and the result is phone off and email
    // on. `show` then takes every field except the footer.
    const { footerText, ...show } = { ...fieldsOf(now), ...form.changes };
    const saved = await api.saveSettings({ offlineDays, lockMinutes, letterheadOptions: { show, footerText } });
    setWasSaved(true);
    onSaved(saved);
    form.settle(sent);
  }

  return (
    <Surface
      as="form"
      tone="paper"
      aria-label="Letterhead"
      className="grid content-start gap-4 p-4"
      onSubmit={event => {
        // Without this, the browser would submit the form itself and load the page again.
        event.preventDefault();
        // The check is repeated here, so that saving doesn't depend on the button's disabled state
        // alone.
        if (canChange) run(save);
      }}
    >
      <h2 className="text-lead font-semibold">Letterhead</h2>
      {labDetails ? (
        <p>
          <b>{labDetails.labName}</b>
          <span className="text-muted">
            {' '}
            prints at the top, with the lab’s details chosen below. They are set in Setup → This lab → Lab settings.
          </span>
        </p>
      ) : (
        <Notice>No letterhead prints until the lab’s details are set in Setup → This lab → Lab settings.</Notice>
      )}
      <CheckboxGroup
        legend="Print under the name"
        options={SHOWN.map(({ value, label, text }) => ({
          value,
          label,
          note: (labDetails && text(labDetails)) || 'Not set in Lab settings',
        }))}
        selected={SHOWN.filter(({ value }) => values[value]).map(({ value }) => value)}
        onChange={ticked => form.set(Object.fromEntries(SHOWN.map(({ value }) => [value, ticked.includes(value)])))}
      />
      <TextAreaField
        label="Footer text"
        maxLength={FOOTER_MAX}
        value={values.footerText}
        onChange={event => form.set({ footerText: event.target.value })}
      />
      <p className="text-small text-muted">
        {logo ? 'The lab logo prints beside the name.' : 'No lab logo is set.'} The logo is set in Setup → This lab → Lab
        settings.
      </p>
      {problem && <Notice tone="problem">{problem}</Notice>}
      <div {...kept} className="flex flex-wrap items-center gap-3">
        <Button type="submit" variant="primary" busy={busy} disabled={!canChange}>
          Save letterhead
        </Button>
        {wasSaved && !changed && !busy && (
          <p role="status" className="font-semibold text-ok">
            Letterhead saved.
          </p>
        )}
      </div>
    </Surface>
  );
}
