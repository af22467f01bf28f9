import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { DetailPane, Notice } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { HistoryButton } from '../../records/record-history.tsx';
import { StaffCard } from './staff-card.tsx';
import { countStaffPermissions, namesOf, otherLabNote, REMOVED_ROLE, statusText } from './staff-list.ts';

type PersonPaneProps = {
  /** The person whose details are shown, or null for a new person. */
  person: StaffSummary | null;
  roles: readonly StaffRoleSummary[] | null;
  companyAdmin: boolean;
  /** The state of the history button, or undefined if the user may not see the history. */
  history: { open: boolean; onToggle: () => void } | undefined;
  actions: ReactNode;
  /** The form in which the person is edited. */
  children: ReactNode;
};

export function PersonPane({ person, children, ...props }: PersonPaneProps) {
  const note = person && otherLabNote(person, props.companyAdmin);
  const heading = person
    ? { title: person.name, card: <Card {...props} person={person} /> }
    : { title: 'New staff member', facts: 'Not saved yet' };
  return (
    <DetailPane {...heading}>
      {note && <Notice>{note}</Notice>}
      {children}
    </DetailPane>
  );
}

type CardProps = Omit<PersonPaneProps, 'person' | 'children'> & { person: StaffSummary };

const Card = ({ person, roles, history, actions }: CardProps) => (
  <StaffCard
    person={{ ...person, deactivatedText: person.deactivatedAt === null ? null : statusText(person) }}
    roles={roles && namesOf(person.staffRoleIds, roles, REMOVED_ROLE)}
    canDo={roles && countStaffPermissions(person, roles)}
    actions={
      <>
        {history && <HistoryButton {...history} />}
        {actions}
      </>
    }
  />
);
