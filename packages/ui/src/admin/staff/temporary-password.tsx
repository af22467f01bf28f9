import { Button, Dialog, FormFoot, Notice, usePressSeen } from '@orvane/ui-kit';
import { SecretText } from '../secret-text.tsx';

/** What resetting a password leaves: a computer checks people itself, as it does without the server. */
export const OLD_PASSWORD_WORKS =
  'A computer where they work still takes their PIN or old password for the days that it works without the server. “Deactivate” ends that at its next sync.';

export type TemporaryPassword = { name: string; password: string };

type TemporaryPasswordDialogProps = {
  temporary: TemporaryPassword | null;
  /** Forgets it: nothing shows it again. */
  onClose: () => void;
};

export function TemporaryPasswordDialog({ temporary, onClose }: TemporaryPasswordDialogProps) {
  const isSeen = usePressSeen(temporary);
  return (
    temporary && (
      // An Esc that meets the answer would lose the password.
      <Dialog open title={`Temporary password for ${temporary.name}`} onClose={onClose} dismissible={false}>
        <div className="grid gap-4">
          <SecretText label="Temporary password">{temporary.password}</SecretText>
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
