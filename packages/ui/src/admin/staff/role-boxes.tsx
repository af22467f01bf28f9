import type { StaffRoleSummary } from '@orvane/contracts';
import { CheckboxGroup } from '@orvane/ui-kit';
import { sortedIds } from '../sorted-ids.ts';

type RoleBoxesProps = {
  staffRoles: readonly StaffRoleSummary[];
  /** The ids of the person's roles. Ids of removed roles have no checkbox, but stay in this list. */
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
