/*
 * Puts a required reason beside the shared entry line and sends both as one correction. The day is
 * held here and starts as the entry's own day, so that the warnings below can follow it. On save,
 * the entry line hands over the replacement; the reason is checked first, then the request runs,
 * and onDone follows if it succeeds.
 */
import type { VoucherEntry } from '@orvane/application';
import { REASON_MAX } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useDraft } from '../../saving/use-draft.ts';
import { ClosedMonthWarning } from './closed-month-warning.tsx';
import { EntryLine, type EntryLineProps } from './entry-line.tsx';

type CorrectFormProps = Pick<EntryLineProps, 'setup' | 'isCounter' | 'today' | 'suggestions' | 'onDraft' | 'onClose'> & {
  api: Pick<Bridge, 'correctEntry'>;
  entry: VoucherEntry;
  closedThrough: string | null;
  onDone: () => void;
};

/** The form that corrects an entry: it voids the old entry and records a new one. */
export function CorrectForm({ api, entry, closedThrough, onDone, onDraft, ...rest }: CorrectFormProps) {
  const [day, setDay] = useState(entry.labBusinessDay);
  const [reason, setReason] = useState('');
  useDraft(onDraft, reason !== '');
  return (
    <EntryLine
      {...rest}
      title="Correct this entry"
      entry={entry}
      day={day}
      onDay={setDay}
      saveLabel="Save correction"
      onDraft={onDraft}
      onSave={async replacement => {
        // A reason made of spaces counts as missing. The error goes back to the caller of onSave
        // before a request is sent, so the old entry stays untouched.
        if (reason.trim() === '') throw new Error('REASON_REQUIRED');
        await api.correctEntry(entry.id, reason.trim(), replacement);
        onDone();
      }}
    >
      <TextField
        label="Reason for the correction"
        maxLength={REASON_MAX}
        value={reason}
        onChange={event => setReason(event.target.value)}
      />
      <ClosedMonthWarning day={entry.labBusinessDay} closedThrough={closedThrough} what="change" />
      {day !== entry.labBusinessDay && <ClosedMonthWarning day={day} closedThrough={closedThrough} />}
    </EntryLine>
  );
}
