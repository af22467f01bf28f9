/*
 * Draws three cards of settings fields: the lab's details, the rules for its computers, and the
 * time zone with the at-risk percent. The cards hold no state of their own. Values come in from
 * the owner, each edit goes out as a patch, and the new text appears only once the owner passes it
 * back in.
 */
import { DEFAULT_TIME_ZONE, type ReportSetup } from '@orvane/contracts';
import { SelectField, TextField } from '@orvane/ui-kit';
import { AddressTooLongWarning } from './address-too-long-warning.tsx';
import { type CardLink, SettingsCard } from './settings-card.tsx';
import { addressLineKeys, type SettingsFields, typedLabDetails } from './settings-fields.ts';

/**
 * A patch holds just the edited field, such as `{ phone: '12' }`, so the owner must merge it into
 * the other values and not replace them.
 */
type FieldsProps = { values: SettingsFields; onChange: (patch: Partial<SettingsFields>) => void };

type LabDetailsCardProps = FieldsProps & {
  /**
   * Used twice, for the link under the card and for the button in the address warning. If it is
   * undefined, both disappear and the warning text can still show.
   */
  letterheads: CardLink | undefined;
  /** The letterhead designs in use for reports and invoices. */
  designs: ReportSetup['letterheadDesigns'];
};

export const LabDetailsCard = ({ values, onChange, letterheads, designs }: LabDetailsCardProps) => (
  <SettingsCard
    title="Lab details"
    note="The letterhead prints these; choose which in Setup → This lab → Letterheads."
    link={letterheads}
  >
    <TextField
      label="Lab name"
      value={values.labName}
      maxLength={200}
      onChange={event => onChange({ labName: event.target.value })}
    />
    <div className="grid gap-3 sm:grid-cols-2">
      {addressLineKeys(values).map((line, at) => (
        <TextField
          key={line}
          label={`Address line ${at + 1}`}
          value={values[line]}
          maxLength={200}
          onChange={event => onChange({ [line]: event.target.value })}
        />
      ))}
      {designs && <AddressTooLongWarning lab={typedLabDetails(values)} designs={designs} letterheads={letterheads} />}
      <TextField
        label="Phone"
        type="tel"
        value={values.phone}
        maxLength={50}
        onChange={event => onChange({ phone: event.target.value })}
      />
      <TextField
        label="Email"
        inputMode="email"
        value={values.email}
        maxLength={200}
        onChange={event => onChange({ email: event.target.value })}
      />
    </div>
    <TextField
      label="Registration number"
      value={values.registrationNumber}
      maxLength={100}
      onChange={event => onChange({ registrationNumber: event.target.value })}
    />
  </SettingsCard>
);

/**
 * The three numbers travel as plain text. `inputMode` only suggests a number keypad and doesn't
 * stop letters, so whoever saves these values has to parse and check them.
 */
export const ComputersCard = ({ values, onChange }: FieldsProps) => (
  <SettingsCard
    title="Computers"
    note="Computers pick these up the next time they reach the server. Every patient, and unpaid or unfinished work, stays on every computer however old. Older finished work is removed from them: its reports can’t be opened there any more, even if you raise the months later. Leave months blank to keep everything."
  >
    <TextField
      label="Days a computer works without the server"
      inputMode="numeric"
      value={values.days}
      onChange={event => onChange({ days: event.target.value })}
    />
    <TextField
      label="Minutes before a computer locks"
      inputMode="numeric"
      value={values.minutes}
      onChange={event => onChange({ minutes: event.target.value })}
    />
    <TextField
      label="Months a computer keeps finished work"
      inputMode="numeric"
      placeholder="Keep everything"
      value={values.months}
      onChange={event => onChange({ months: event.target.value })}
    />
  </SettingsCard>
);

/**
 * The time zones that users can choose. The default and the lab's own are added, since `supportedValuesOf` may list them only
 * under other names.
 */
const timeZones = (current: string) => [...new Set([...Intl.supportedValuesOf('timeZone'), DEFAULT_TIME_ZONE, current])].sort();

/**
 * The current zone is passed to `timeZones`, so the selected value is always among the options,
 * and a zone that is listed already isn't shown twice. The select hands over the chosen value
 * itself, whereas the text field hands over an event. The percent is unchecked text here.
 */
export const TimeZoneAndTurnaroundCard = ({ values, onChange }: FieldsProps) => (
  <SettingsCard
    title="Calendar and turnaround"
    note="The time zone decides which day a date falls on, such as a patient’s age on the order date. The at-risk percent is how much of a turnaround target may pass before a test counts as at risk."
  >
    <SelectField
      label="Time zone"
      value={values.timeZone}
      options={timeZones(values.timeZone).map(zone => ({ value: zone, label: zone }))}
      onChange={timeZone => onChange({ timeZone })}
    />
    <TextField
      label="At-risk percent"
      inputMode="numeric"
      value={values.atRisk}
      onChange={event => onChange({ atRisk: event.target.value })}
    />
  </SettingsCard>
);
