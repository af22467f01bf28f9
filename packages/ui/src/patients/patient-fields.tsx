import type { AgeUnit } from '@orvane/domain';
import { ChoiceGroup, TextField } from '@orvane/ui-kit';
import { type SyntheticEvent, useEffect, useRef } from 'react';
import { localToday } from '../words/lab-time-zone.ts';
import { HALF_TYPED, type PatientForm, setBirthDateAndAge } from './patient-form.ts';
import { SEX_OPTIONS } from './patient-text.ts';

export const UNIT_OPTIONS: readonly { value: AgeUnit; label: string }[] = [
  { value: 'years', label: 'Years' },
  { value: 'months', label: 'Months' },
  { value: 'days', label: 'Days' },
];

type PatientFieldsProps = {
  form: PatientForm;
  onChange: (form: PatientForm) => void;
  /** Moves the focus to the first box that still has to be filled. */
  autoFocus?: boolean;
};

/**
 * The boxes for a patient's details. A date of birth sets the age, and a typed age clears the date, so the two never disagree.
 */
export function PatientFields({ form, onChange, autoFocus = false }: PatientFieldsProps) {
  const set = (change: Partial<PatientForm>) => onChange({ ...form, ...change });
  const startsAtAge = form.name !== '' && form.ageValue === '';
  return (
    <div className="grid grid-cols-[minmax(0,1fr)_auto] items-end gap-3">
      <TextField
        label="Name"
        aria-required
        value={form.name}
        autoFocus={autoFocus && !startsAtAge}
        onChange={event => set({ name: event.target.value })}
        className="col-span-2"
      />
      <div className="col-span-2">
        <ChoiceGroup legend="Sex" value={form.sex} options={SEX_OPTIONS} onChange={sex => set({ sex })} />
      </div>
      <TextField
        label="Age"
        aria-required={form.dob === ''}
        inputMode="numeric"
        value={form.ageValue}
        autoFocus={autoFocus && startsAtAge}
        onChange={event => set({ ageValue: event.target.value, dob: '' })}
        className="max-sm:col-span-2"
      />
      <div className="max-sm:col-span-2">
        <ChoiceGroup
          legend="Age in"
          value={form.ageUnit}
          options={UNIT_OPTIONS}
          onChange={ageUnit => set({ ageUnit, dob: '' })}
        />
      </div>
      <BirthdayField
        dob={form.dob}
        // Tab skips this box once an age is typed. Otherwise a phone number typed without looking would become a date.
        isSkippedByTab={form.dob === '' && form.ageValue !== ''}
        onChange={dob => onChange(setBirthDateAndAge(form, dob))}
      />
      <TextField
        label="Phone"
        inputMode="tel"
        value={form.phone}
        onChange={event => set({ phone: event.target.value })}
        className="col-span-2"
      />
      <TextField
        label="Address"
        value={form.address}
        onChange={event => set({ address: event.target.value })}
        className="col-span-2"
      />
    </div>
  );
}

type BirthdayFieldProps = { dob: string; isSkippedByTab: boolean; onChange: (dob: string) => void };

function BirthdayField({ dob, isSkippedByTab, onChange }: BirthdayFieldProps) {
  const box = useRef<HTMLInputElement>(null);
  // For a half-typed date the browser returns an empty value. Only `badInput` shows that something was typed.
  function read({ currentTarget: { value, validity } }: SyntheticEvent<HTMLInputElement>) {
    const typed = validity.badInput ? HALF_TYPED : value;
    if (typed !== dob) onChange(typed);
  }
  useEffect(() => {
    // If the user types an age, `dob` becomes empty. A half-typed date is then removed from the box too.
    if (dob === '' && box.current?.validity.badInput) box.current.value = '';
  }, [dob]);
  return (
    <TextField
      ref={box}
      type="date"
      label="Date of birth"
      max={localToday()}
      tabIndex={isSkippedByTab ? -1 : undefined}
      value={dob === HALF_TYPED ? '' : dob}
      onChange={read}
      onKeyUp={read}
      className="col-span-2"
    />
  );
}
