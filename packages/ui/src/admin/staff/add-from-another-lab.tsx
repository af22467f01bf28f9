/*
 * Asks for a username and roles, and adds that existing person to this lab. Confirming runs the
 * check of the username and then the request inside useChange, which supplies the busy state and
 * the message shown in the dialog. The person returned by the request goes to the caller, which
 * also decides when the dialog disappears.
 */
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { FormDialog, Notice } from '@orvane/ui-kit';
import { useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { PermissionsFrom } from './permissions-from.tsx';
import { RoleBoxes } from './role-boxes.tsx';
import { PROBLEMS } from './staff-problems.ts';
import { readUsername, USERNAME_RULE, UsernameField } from './username.tsx';

export const ADD_FROM_ANOTHER_LAB = 'Add someone from another lab';

type AddFromAnotherLabFormProps = {
  /**
   * Null means that the user can't see roles. The dialog then shows a notice instead of the boxes,
   * and the person is added with an empty list of roles.
   */
  staffRoles: readonly StaffRoleSummary[] | null;
  api: Pick<Bridge, 'addStaffToLab'>;
  onAdded: (person: StaffSummary) => void;
  /**
   * The dialog is open for as long as it is rendered, so the caller closes it by no longer
   * rendering it.
   */
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** The dialog that adds a person who already works at another lab of the company. */
export function AddFromAnotherLabForm(props: AddFromAnotherLabFormProps) {
  const { staffRoles, api, onAdded, onClose, onDraft, onFailure } = props;
  const [username, setUsername] = useState('');
  const [staffRoleIds, setStaffRoleIds] = useState<string[]>([]);
  const { run, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);
  // Either a typed username or one ticked role counts as unsaved work.
  useDraft(onDraft, username !== '' || staffRoleIds.length > 0);

  async function add() {
    const read = readUsername(username);
    // A username that can't be read ends here with the rule as the message, and no request is
    // sent.
    if (read === null) return setProblem(USERNAME_RULE);
    // The request gets the username as readUsername returned it, not the raw text. If the request
    // fails, onAdded isn't called.
    onAdded(await api.addStaffToLab(read, staffRoleIds));
  }

  return (
    <FormDialog
      open
      title={ADD_FROM_ANOTHER_LAB}
      width="md"
      confirmLabel={busy ? 'Adding…' : 'Add'}
      busy={busy}
      problem={problem}
      onConfirm={() => run(add)}
      onCancel={onClose}
    >
      <p>
        For someone who already works at another of your company’s labs. They keep their name and login, and log in here with the
        same password. Choose the roles they hold at this lab.
      </p>
      <UsernameField value={username} data-autofocus="" onChange={setUsername} />
      {staffRoles ? (
        <>
          <RoleBoxes staffRoles={staffRoles} selected={staffRoleIds} onChange={setStaffRoleIds} />
          <PermissionsFrom staffRoles={staffRoles} staffRoleIds={staffRoleIds} />
        </>
      ) : (
        <Notice>You can’t see roles, so they start here with none.</Notice>
      )}
    </FormDialog>
  );
}
