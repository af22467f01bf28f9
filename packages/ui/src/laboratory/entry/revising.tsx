/*
 * Lets a user correct the values of a released test and release them as a new version. All editing
 * works on one entry, seeded from the released results and remark, which the table, the remark
 * box, the key handler and the request share. On submit, the first thing that still stands in the
 * way is shown and focused, and the api is called only when nothing does. The record it returns
 * goes to the parent, which is also told whether the form holds changes.
 */
import type { LabTestRecord, LabTestView } from '@orvane/application';
import { localParts, REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, FormFoot, KeyBar, leadsAlong, Notice, PasswordField, TextField } from '@orvane/ui-kit';
import { type FormEvent, type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useAttempt } from '../../saving/use-attempt.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { dayAndMonth } from '../../words/time-text.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { describeRefusedValue, findValuesToCheck } from './entry-check.ts';
import { entryResults } from './entry-model.ts';
import { entryFieldOf, findStop, focusStop, stops } from './entry-stops.ts';
import { handleOverrideKeys } from './override-keys.ts';
import { ParameterRow } from './parameter-row.tsx';
import { RemarkField } from './remark-field.tsx';
import { sameResults } from './revision-changes.ts';
import { entryProblem } from './save-words.ts';
import { useEntry } from './use-entry.ts';
import { endTypingIfFieldLeft } from './use-value-keys.ts';
import type { ValueControl } from './use-value-typing.ts';
import { type ValuesColumn, ValuesTable } from './values-table.tsx';

/**
 * Used by the check before sending and for a refusal with the same code, so the user reads one
 * wording in both cases.
 */
const REASON_REQUIRED = 'A revision needs a reason. Say why the released values were wrong.';

/**
 * The spread has to stay first. A code listed below then replaces the wording of the same code in
 * ENTRY_PROBLEMS, not the other way round.
 */
const REVISION_PROBLEMS: RefusalWords = {
  ...ENTRY_PROBLEMS,
  FORBIDDEN: 'Revising a released result needs lab-test-results.approve. Ask your administrator.',
  WRONG_SECRET: 'That password or PIN is not right. Nothing was changed. If it was your PIN, try your password.',
  REASON_REQUIRED,
  NOT_RELEASED: 'This test is not released, so there is nothing to revise. Enter its results instead.',
  LAB_STALE: 'Another computer changed this test first. Close this and open the test again to see what is current.',
};

export const revisionProblem = (error: unknown): string => entryProblem(error, REVISION_PROBLEMS);

type RevisingProps = {
  api: Pick<Bridge, 'revise'>;
  view: LabTestView;
  timeZone: string;
  /** Closes the form. If something was changed, the user is asked first. */
  onClose: () => void;
  onRevised: (revision: LabTestRecord) => void;
  /**
   * Pass a function that stays the same between renders. The layout effect that calls it depends
   * on it and runs again for each new one.
   */
  onChanged: (isChanged: boolean) => void;
};

/** The form in which the values of a released test are corrected and released as a new version. */
export function Revising({ api, view, timeZone, onClose, onRevised, onChanged }: RevisingProps) {
  const { labTestId, test, patient, previous, state } = view;
  // The version number is only used for the button, so version 2 reads "Release the revision as
  // version 3". The request identifies the version by latestId instead.
  const { version, latestId } = state;
  const entry = useEntry(test, state.results, patient, state.remark);
  const [reason, setReason] = useState('');
  const [secret, setSecret] = useState('');
  const { busy, problem, setProblem, submit } = useAttempt(revisionProblem);
  const reasonBox = useRef<HTMLInputElement>(null);
  const secretBox = useRef<HTMLInputElement>(null);
  const form = useRef<HTMLFormElement>(null);
  // Runs only when the form opens. With dependencies, a later render could pull the cursor back to
  // the first value while the user types elsewhere.
  useEffect(() => {
    if (form.current) focusStop(stops(form.current, 'enter')[0]);
  }, []);

  // Compares with the same results and remark that the entry started from, so undoing an edit by
  // hand can make the form count as unchanged again. A reason of spaces doesn't count as a change,
  // and neither does a typed password.
  const isChanged = !sameResults(entryResults(entry), state.results) || entry.remark !== state.remark || reason.trim() !== '';
  // A layout effect reports the change before the next key press. So even if the user presses Esc at once, the program asks
  // before it discards the change.
  useLayoutEffect(() => onChanged(isChanged), [isChanged, onChanged]);

  /** Returns why the corrected results can't be released yet, and which field to change. Returns null if they can be released. */
  function missing(): { why: string; field: ValueControl | null | undefined } | null {
    // Takes just the first refused value. If there is none, this is undefined and the checks go on
    // in the order of the form: values, then reason, then password.
    const [refused] = findValuesToCheck(entry, () => false).refused;
    if (refused && form.current) {
      const { code, name } = refused.param;
      const field = findStop(form.current, 'enter', code);
      return { why: `${name} ${describeRefusedValue(refused)}. Put it right first.`, field };
    }
    if (reason.trim() === '') return { why: REASON_REQUIRED, field: reasonBox.current };
    return secret === '' ? { why: 'Type your password or PIN to release the revision.', field: secretBox.current } : null;
  }

  async function release(event: FormEvent) {
    // Must come before the early returns. Otherwise the browser would submit the form itself and
    // load a page, also while a release is running.
    event.preventDefault();
    if (busy) return;
    const first = missing();
    if (first) {
      setProblem(first.why);
      focusStop(first.field);
      return;
    }
    await submit(
      event,
      async () => {
        const results = entryResults(entry);
        // The reason is sent trimmed, just as missing() checked it, but the secret exactly as
        // typed. The expected id is that of the view on screen; LAB_STALE holds the words for a
        // test that was changed elsewhere first.
        const revision = { expectedLatestId: latestId, results, remark: entry.remark, reason: reason.trim(), secret };
        onRevised(await api.revise(labTestId, revision));
      },
      () => {
        // With the box empty, missing() stops the next release until the password is typed again.
        setSecret('');
        secretBox.current?.focus();
      },
    );
  }

  function hear(event: KeyboardEvent<HTMLElement>) {
    const field = entryFieldOf(event.target);
    const value = entry.evaluated.get(field?.dataset.code ?? '');
    // Shift is deliberately absent from this list, because Shift+Enter moves backwards below. Keys
    // pressed outside a field with an evaluated value are left alone.
    if (!field || !value || busy || event.ctrlKey || event.altKey || event.metaKey) return;
    // Enter, ↑ and ↓ move between the values. The arrows must not open another patient while the user is typing values.
    if (event.key !== 'Enter' && !leadsAlong(event)) {
      handleOverrideKeys(event, entry, value);
    } else if (field instanceof HTMLInputElement) {
      // Without this, Enter in a value box would submit the form instead of moving on. A text area
      // doesn't get here, so Enter still starts a new line there.
      event.preventDefault();
      const fields = stops(event.currentTarget, 'enter');
      const at = fields.indexOf(field);
      // The movement doesn't wrap around. With three fields, Enter on the last looks up fields[3]
      // and ArrowUp on the first fields[-1], and both are undefined.
      focusStop(event.shiftKey || event.key === 'ArrowUp' ? fields[at - 1] : fields[at + 1]);
    }
  }

  // Relies on the versions being ordered from oldest to newest. With no versions, the map is
  // empty, the date is an empty string and each row gets an empty released value.
  const latest = state.versions.at(-1);
  const released = new Map(latest?.results.map(({ code, value }) => [code, value]));
  const releasedOn = latest ? dayAndMonth(localParts(latest.releasedAt, timeZone)) : '';
  return (
    <form
      ref={form}
      noValidate
      onSubmit={release}
      onKeyDown={hear}
      onBlur={event => endTypingIfFieldLeft(entry, event)}
      className="flex flex-col gap-4"
    >
      <ValuesTable label={`${test.shortCode} revised values`} columns={columnsFor(releasedOn)} least="min-w-150" entry={entry}>
        {value => (
          <ParameterRow
            testId={labTestId}
            entry={value}
            previous={previous[value.param.code]}
            timeZone={timeZone}
            editable={!busy}
            onText={text => entry.setValue(value.param.code, text)}
            sex={patient.sex}
            released={released.get(value.param.code) ?? ''}
          />
        )}
      </ValuesTable>
      <RemarkField
        shortCode={test.shortCode}
        value={entry.remark}
        readOnly={busy}
        onChange={event => entry.setRemark(event.target.value)}
      />
      {/* The scroll margin keeps the buttons below in view while the user types in these boxes. */}
      <div className="grid grid-cols-[repeat(auto-fit,minmax(14rem,1fr))] gap-4 [&_input]:scroll-mb-52">
        <TextField
          ref={reasonBox}
          label="Reason for the revision"
          value={reason}
          maxLength={REASON_MAX}
          onChange={event => setReason(event.target.value)}
        />
        <PasswordField ref={secretBox} label="Password or PIN" value={secret} onChange={event => setSecret(event.target.value)} />
      </div>
      <Notice>
        A revision is released at once as a new version, with your signature if you are a signatory and the department’s
        signatories. The released version stays readable.
      </Notice>
      <ActionMessageArea>{problem && <Notice tone="problem">{problem}</Notice>}</ActionMessageArea>
      <FormFoot>
        <Button type="submit" variant="primary" busy={busy} busyLabel="Releasing…">
          Release the revision as version {version + 1}
        </Button>
        <Button onClick={onClose}>Discard changes</Button>
      </FormFoot>
      <KeyBar label="Revision keys" keys={KEYS} />
    </form>
  );
}

/**
 * Only the hints for the key bar. Changing a key here doesn't change what hear reacts to.
 */
const KEYS = [
  { key: 'Enter', text: 'Next value' },
  { key: 'M', text: 'Mark H / L' },
  { key: 'F9', text: 'Override calculated' },
  { key: 'Esc', text: 'Discard, asking first' },
];

/**
 * A function rather than a constant, because the second heading contains the day of the latest
 * release.
 */
const columnsFor = (releasedOn: string): ValuesColumn[] => [
  { heading: 'Parameter', width: 'w-36 @max-2xl:w-28' },
  { heading: `Released ${releasedOn}`, width: 'w-20 @max-2xl:w-18', end: true },
  { heading: 'Revised', width: 'w-28', end: true },
  { heading: 'Unit', width: 'w-18 @max-2xl:w-16' },
  { heading: 'Reference' },
  { heading: 'Flag', width: 'w-24' },
  { heading: 'Previous', width: 'w-22 @max-2xl:w-18' },
];
