/*
 * Asks why a test's sample is rejected and warns what the rejection affects. The dialog holds only
 * the chosen reason and the detail. It sends nothing itself: `onReject` gets both values unjoined,
 * and `busy` and `problem` come back from the caller.
 */
import type { LineTest } from '@orvane/application';
import { FormDialog, Notice, SelectField, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { sampleName } from '../worklist/lab-board.ts';
import {
  describeDeletedResults,
  isSampleRejectable,
  joinCodes,
  REJECT_LIMIT,
  REJECT_REASONS,
  type RejectReason,
} from './rejection.ts';

const REASONS = REJECT_REASONS.map(reason => ({ value: reason, label: reason }));

type RejectSampleDialogProps = {
  test: LineTest;
  /** The other tests made from the same sample. */
  others: readonly LineTest[];
  busy: boolean;
  problem: string | null;
  onReject: (reason: RejectReason, detail: string) => unknown;
  onCancel: () => void;
};

export function RejectSampleDialog({ test, others, busy, problem, onReject, onCancel }: RejectSampleDialogProps) {
  // Starts with the first reason, so confirming without touching the list still sends a valid one.
  // A value that isn't in `REJECT_REASONS` leaves the previous choice in place.
  const [reason, setReason] = useState<RejectReason>(REJECT_REASONS[0]);
  const [detail, setDetail] = useState('');
  // These tests are only named here. Confirming rejects `test` alone, so each of the others needs
  // its own rejection.
  const waiting = others.filter(isSampleRejectable);
  // Never overlaps with `waiting`, because `isSampleRejectable` excludes the stage "released".
  const released = others.filter(({ stage }) => stage === 'released');
  const deleted = describeDeletedResults(test);
  return (
    <FormDialog
      open
      title={`Reject ${test.shortCode} sample`}
      confirmLabel="Reject sample"
      busy={busy}
      problem={problem}
      onConfirm={() => onReject(reason, detail)}
      onCancel={onCancel}
    >
      <SelectField
        label="Reason"
        value={reason}
        options={REASONS}
        onChange={value => setReason(REJECT_REASONS.find(one => one === value) ?? reason)}
      />
      <TextField
        label="More detail (optional)"
        maxLength={REJECT_LIMIT}
        value={detail}
        onChange={event => setDetail(event.target.value)}
      />
      {deleted && <p className="font-semibold text-warn">{deleted}</p>}
      {waiting.length > 0 && (
        <Notice>Also from this sample: {joinCodes(waiting)}. Reject them too if the sample was wrong.</Notice>
      )}
      {released.length > 0 && (
        <Notice>
          Released from {sampleName(test)} already: {joinCodes(released)}. What is released can be revised if the sample was
          wrong.
        </Notice>
      )}
    </FormDialog>
  );
}
