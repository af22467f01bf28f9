/*
 * Wraps the PIN form in a dialog whose title depends on whether a PIN is set; cancelling or
 * closing it doesn't call `onPinSet`.
 */
import type { Bridge } from '@orvane/requests';
import { Dialog } from '@orvane/ui-kit';
import { SetPinDialog } from '../access/set-pin-dialog.tsx';
import type { ReportDraft } from '../saving/unsaved-typing.ts';

type PinDialogProps = {
  api: Bridge;
  open: boolean;
  pinSet: boolean;
  onClose: () => void;
  onPinSet: () => void;
  onDraft: ReportDraft;
};

export function PinDialog({ api, open, pinSet, onClose, onPinSet, onDraft }: PinDialogProps) {
  // Closes first, so the owner hears of the new PIN after `onClose`.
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
