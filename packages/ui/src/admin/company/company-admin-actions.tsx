/*
 * Builds the row menu for a company admin. Choosing an item changes nothing yet: it passes a
 * prepared confirmation to `onConfirm`, and the request is sent when the `run` of that
 * confirmation is called. The outer function takes what all rows share, and the inner one takes a
 * single admin.
 */
import type { CompanyAdmin } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { RowMenu } from '@orvane/ui-kit';
import type { ChangeConfirmation } from '../../records/confirm-change.tsx';
import { OLD_PASSWORD_WORKS, type TemporaryPassword } from '../staff/temporary-password.tsx';

type Options = {
  api: Pick<Bridge, 'resetCompanyAdminPassword' | 'setCompanyAdminActive'>;
  canChange: boolean;
  onConfirm: (confirmation: ChangeConfirmation) => void;
  onTemporary: (temporary: TemporaryPassword) => void;
};

/** The actions in the row of each company admin. The user's own row has none, since nobody can reset or deactivate themselves. */
export const companyAdminActions =
  ({ api, canChange, onConfirm, onTemporary }: Options) =>
  ({ staffId, name, active, you }: CompanyAdmin) => {
    if (you) return null;
    const reset: ChangeConfirmation = {
      title: `Reset the password of ${name}?`,
      explanation: `They get a temporary password, shown to you once, and choose a new one at their next login. Their online login ends now in every lab. ${OLD_PASSWORD_WORKS}`,
      confirmLabel: 'Reset password',
      needsReason: true,
      // The password is handed on after the request succeeds. If the request fails, the error
      // reaches the caller of `run` and `onTemporary` isn't called.
      run: async reason =>
        onTemporary({ name, password: (await api.resetCompanyAdminPassword(staffId, reason)).temporaryPassword }),
    };
    // One menu item serves both directions, chosen by the admin's current state. Deactivating asks
    // for a reason, reactivating doesn't.
    const turn: ChangeConfirmation = active
      ? {
          title: `Deactivate ${name}?`,
          explanation: 'They can no longer log in at any lab, and are logged out everywhere at once.',
          confirmLabel: 'Deactivate',
          needsReason: true,
          run: reason => api.setCompanyAdminActive(staffId, false, reason),
        }
      : {
          title: `Reactivate ${name}?`,
          explanation: 'They can log in again at every lab.',
          confirmLabel: 'Reactivate',
          needsReason: false,
          run: reason => api.setCompanyAdminActive(staffId, true, reason),
        };
    // For a deactivated admin, the reset item is disabled but Reactivate stays available. Without
    // `canChange`, both are disabled.
    return (
      <RowMenu
        label={`Actions for ${name}`}
        items={[
          { label: reset.confirmLabel, disabled: !canChange || !active, onSelect: () => onConfirm(reset) },
          { label: turn.confirmLabel, disabled: !canChange, onSelect: () => onConfirm(turn) },
        ]}
      />
    );
  };
