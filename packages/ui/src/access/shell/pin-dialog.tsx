/*
 * Puts the PIN form into a dialog whose title depends on whether a PIN is already set.
 */
import { Dialog } from '@orvane/ui-kit';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ReportDraft } from '../../common/unsaved-typing.ts';
import { SetPinDialog } from '../set-pin-dialog.tsx';

type PinDialogProps = {
  api: Bridge;
  open: boolean;
  pinSet: boolean;
  onClose: () => void;
  onPinSet: () => void;
  onDraft: ReportDraft;
};

export function PinDialog({ api, open, pinSet, onClose, onPinSet, onDraft }: PinDialogProps) {
  // Runs only after a PIN was saved: it closes the dialog first and then reports the new PIN.
  // Cancelling just closes.
  function finish() {
    onClose();
    onPinSet();
  }
  return (
    <Dialog open={open} title={pinSet ? 'Change PIN' : 'Set a PIN'} onClose={onClose}>
      <SetPinDialog api={api} onDone={finish} onCancel={onClose} onDraft={onDraft} />
    </Dialog>
  );
}
