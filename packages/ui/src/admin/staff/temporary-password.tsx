import { Button, Dialog, FormFoot, Notice, useIsPressSeen } from '@orvane/ui-kit';
import { SecretShownOnce } from '../secret-shown-once.tsx';

/**
 * Warns before a password is reset. Each computer can check a password or PIN without the server, and learns of the new password
 * only when the person logs in there with it.
 */
export const OLD_PASSWORD_WORKS =
  'Their old password and PIN still work on each computer they have used, until they log in there with the new password and change their PIN.';

export type TemporaryPassword = { name: string; password: string };

type TemporaryPasswordDialogProps = {
  temporary: TemporaryPassword | null;
  /** Closes the dialog and removes the password from memory. It can't be shown again. */
  onClose: () => void;
};

export function TemporaryPasswordDialog({ temporary, onClose }: TemporaryPasswordDialogProps) {
  const isSeen = useIsPressSeen(temporary);
  return (
    temporary && (
      // Esc doesn't close this dialog. Otherwise a user who presses Esc just when the password appears would never see the
      // password.
      <Dialog open title={`Temporary password for ${temporary.name}`} onClose={onClose} dismissible={false}>
        <div className="grid gap-4">
          <SecretShownOnce label="Temporary password">{temporary.password}</SecretShownOnce>
          <Notice>
            This password is shown only once. Give it to them in person. They must choose a new password when they log in with it.
          </Notice>
          <FormFoot>
            <Button size="sm" variant="primary" onClick={press => isSeen(press) && onClose()}>
              Done
            </Button>
          </FormFoot>
        </div>
      </Dialog>
    )
  );
}
