/*
 * Asks before the server makes an activation code, and hands the code to the parent through
 * `onMade` without showing it here. A failed request leaves the dialog open with its problem, so
 * the user can try again in place. Without an acting lab, confirming is disabled. Closing after
 * success is left to the parent.
 */
import type { LabComputerActivationCodeResponse } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { FormDialog } from '@orvane/ui-kit';
import { useChange } from '../../records/use-change.ts';

type AddComputerProps = {
  api: Pick<Bridge, 'createLabComputerActivationCode'>;
  /** The lab that the new computer will belong to. Null while the user is offline. */
  actingLabId: string | null;
  onClose: () => void;
  onMade: (code: LabComputerActivationCodeResponse) => void;
  onFailure: (error: unknown) => void;
};

export function AddComputer({ api, actingLabId, onClose, onMade, onFailure }: AddComputerProps) {
  const { run, busy, problem } = useChange(onFailure);
  return (
    <FormDialog
      open
      title="Add computer"
      confirmLabel="Make an activation code"
      busy={busy}
      problem={problem}
      canConfirm={actingLabId !== null}
      onConfirm={() => run(async () => onMade(await api.createLabComputerActivationCode()))}
      onCancel={onClose}
    >
      <p>Make a one-time activation code, then enter it on the new computer.</p>
    </FormDialog>
  );
}
