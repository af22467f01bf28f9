import { Button, Dialog, FormFoot, Notice, useIsPressSeen } from '@orvane/ui-kit';
import { SecretShownOnce } from '../secret-shown-once.tsx';

/**
 * Warns before a password is reset. Each computer can check logins without the server, so the old password works there for some
 * days.
 */
export const OLD_PASSWORD_WORKS =
  'Their old password or PIN still works for some days on computers they use. To stop this at the next sync, choose Deactivate.';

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
