/*
 * Offers the changes that fit a staff member's present state and starts the one the user picks. At
 * most one main action is chosen, and up to two dangerous ones are gathered beside it. Apart from
 * giving a login, an action hands its texts and a `run` function to `onConfirm`, and the API is
 * called only when that function runs.
 */
import type { StaffSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, RowMenu } from '@orvane/ui-kit';
import type { ChangeConfirmation } from '../../records/confirm-change.tsx';
import { OLD_PASSWORD_WORKS, type TemporaryPassword } from './temporary-password.tsx';

type Api = Pick<Bridge, 'resetPassword' | 'reactivateStaff' | 'deactivateStaff' | 'removeStaffFromLab'>;

type PersonActionsProps = {
  person: StaffSummary;
  /** Whether this person is the logged-in user, who can't take away their own access. */
  isSelf: boolean;
  companyAdmin: boolean;
  /**
   * If false, the buttons are disabled but still shown. Which buttons appear doesn't depend on it.
   */
  canChange: boolean;
  /** Runs `step`, such as opening a dialog. If the form has unsaved text, the user is first asked whether to discard it. */
  stepOn: (step: () => void) => void;
  onLogin: () => void;
  onConfirm: (confirmation: ChangeConfirmation) => void;
  onTemporary: (temporary: TemporaryPassword) => void;
  api: Api;
};

/** The buttons that create a person's login, reset the password, deactivate the person or remove them from this lab. */
export function PersonActions(props: PersonActionsProps) {
  const { person, isSelf, companyAdmin, canChange, stepOn, onLogin, onConfirm, onTemporary, api } = props;
  const { id, name, username, deactivatedAt, worksAtOtherLabs } = person;
  const isActive = deactivatedAt === null;
  /**
   * If the staff member also works at other labs, only company admins may change what applies everywhere, such as the password.
   */
  const everywhere = companyAdmin || !worksAtOtherLabs;

  // The dialog opens inside the step, so the question about unsaved text comes before the
  // confirmation.
  const changeStanding = (asked: ChangeConfirmation) => stepOn(() => onConfirm(asked));
  const resetPassword = () =>
    onConfirm({
      title: `Reset ${name}’s password?`,
      explanation: `They get a temporary password, shown to you once, and must choose a new password at their next login. Their online login ends now. ${OLD_PASSWORD_WORKS}`,
      confirmLabel: 'Reset password',
      needsReason: true,
      // `onTemporary` gets the password only after the server has answered. If the request fails,
      // it isn't called.
      run: async reason => onTemporary({ name, password: (await api.resetPassword(id, reason)).temporaryPassword }),
    });
  const reactivate = () =>
    changeStanding({
      title: `Reactivate ${name}?`,
      explanation: 'They can log in again with their login, if they have one.',
      confirmLabel: 'Reactivate',
      needsReason: true,
      run: reason => api.reactivateStaff(id, reason),
    });
  const deactivate = () =>
    changeStanding({
      title: `Deactivate ${name}?`,
      explanation: 'They are logged out everywhere at once, and can’t log in until they are reactivated.',
      confirmLabel: 'Deactivate',
      needsReason: true,
      danger: true,
      run: reason => api.deactivateStaff(id, reason),
    });
  const remove = () =>
    changeStanding({
      title: `Remove ${name} from this lab?`,
      explanation:
        'They are logged out here at once and can no longer log in at this lab. If they also work at another lab, they go on working there. What they did here stays under their name.',
      confirmLabel: 'Remove from this lab',
      needsReason: false,
      danger: true,
      run: () => api.removeStaffFromLab(id),
    });

  // The order of the checks matters: a deactivated person without a login gets “Reactivate”, not
  // “Give a login”. Null means that there is no main button, as for an active user with a login
  // who looks at their own record.
  function mainAction() {
    if (!isActive) return everywhere ? { label: 'Reactivate', run: reactivate } : null;
    if (username === null) return { label: 'Give a login', run: () => stepOn(onLogin) };
    return !isSelf && everywhere ? { label: 'Reset password', run: resetPassword } : null;
  }
  const main = mainAction();
  // An active person who also works at other labs gets both entries if a company admin looks at
  // them, and these go into a menu. Another user sees only “Remove from this lab”, as a plain
  // button, because deactivating applies everywhere.
  const dangers = [
    isActive && !isSelf && everywhere && { label: 'Deactivate', onSelect: deactivate },
    !isSelf && worksAtOtherLabs && { label: 'Remove from this lab', onSelect: remove },
  ].filter(action => action !== false);
  const [danger] = dangers;

  return (
    <>
      {main && (
        <Button size="sm" disabled={!canChange} onClick={main.run}>
          {main.label}
        </Button>
      )}
      {dangers.length === 1 && danger && (
        <Button size="sm" variant="danger" disabled={!canChange} onClick={danger.onSelect}>
          {danger.label}
        </Button>
      )}
      {dangers.length > 1 && (
        <RowMenu
          label={`More actions for ${name}`}
          items={dangers.map(action => ({ ...action, danger: true, disabled: !canChange }))}
        />
      )}
    </>
  );
}
