/*
 * Draws the controlled inputs for one money entry and keeps no state itself. Each edit passes
 * `onChange` a copy of the whole entry with one field replaced, so the parent must store it and
 * pass it back. The amount stays as typed text here.
 */
import { DateStepper, TextField } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { REASON_MAX } from '../../access/reason-max.ts';
import type { MoneyEntry } from './money-entries.ts';

type EntryFieldsProps = {
  entry: MoneyEntry;
  onChange: (entry: MoneyEntry) => void;
  amountLabel: string;
  dayLabel: string;
  /**
   * Caps the day picker, so it uses the same day format as `entry.day`.
   */
  today: string;
  /** Between the amount and its day. */
  children?: ReactNode;
};

/** An amount with its day and a note. */
export const EntryFields = ({ entry, onChange, amountLabel, dayLabel, today, children }: EntryFieldsProps) => (
  <>
    <TextField
      label={amountLabel}
      value={entry.amount}
      inputMode="decimal"
      data-autofocus=""
      onChange={event => onChange({ ...entry, amount: event.target.value })}
    />
    {children}
    <DateStepper
      label={dayLabel}
      labelStyle="stacked"
      value={entry.day}
      max={today}
      onChange={day => onChange({ ...entry, day })}
    />
    <TextField
      label="Note (optional)"
      value={entry.note}
      maxLength={REASON_MAX}
      onChange={event => onChange({ ...entry, note: event.target.value })}
    />
  </>
);
