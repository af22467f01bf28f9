import type { StaffRoleSummary } from '@orvane/contracts';
import { CheckboxGroup } from '@orvane/ui-kit';
import { sortedIds } from '../sorted-ids.ts';

type RoleBoxesProps = {
  staffRoles: readonly StaffRoleSummary[];
  /** Ids that no role has stay among them. */
  selected: readonly string[];
  onChange: (staffRoleIds: string[]) => void;
};

export const RoleBoxes = ({ staffRoles, selected, onChange }: RoleBoxesProps) => (
  <CheckboxGroup
    legend="Roles"
    labelStyle="inline"
    options={staffRoles.map(({ id, name }) => ({ value: id, label: name }))}
    selected={selected}
    onChange={ids => onChange(sortedIds(ids))}
  />
);
