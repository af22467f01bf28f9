import type { AgeUnit } from '@orvane/domain';
import { ChoiceGroup, DateField, TextField } from '@orvane/ui-kit';
import { currentLabDay } from '../reading/lab-time-zone.ts';
import { type PatientForm, setBirthDateAndAge } from './patient-form.ts';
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
        data-takes-letters=""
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
      <DateField
        label="Date of birth"
        max={currentLabDay()}
        // Tab skips this box once an age is typed. Otherwise a phone number typed without looking would become a date.
        tabIndex={form.dob === '' && form.ageValue !== '' ? -1 : undefined}
        value={form.dob}
        onChange={dob => onChange(setBirthDateAndAge(form, dob))}
        className="col-span-2"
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
