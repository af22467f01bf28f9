import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { DetailPane, Notice } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { HistoryButton } from '../../records/record-history.tsx';
import { StaffCard } from './staff-card.tsx';
import { namesOf, otherLabNote, REMOVED_ROLE, statusText, thingsOf } from './staff-list.ts';

type PersonPaneProps = {
  person: StaffSummary;
  roles: readonly StaffRoleSummary[] | null;
  companyAdmin: boolean;
  /** For those who may read it. */
  history: { open: boolean; onToggle: () => void } | undefined;
  actions: ReactNode;
  /** Their form. */
  children: ReactNode;
};

/** The open person. */
export function PersonPane({ person, roles, companyAdmin, history, actions, children }: PersonPaneProps) {
  const note = otherLabNote(person, companyAdmin);
  return (
    <DetailPane
      title={person.name}
      card={
        <StaffCard
          person={{ ...person, deactivatedText: person.deactivatedAt === null ? null : statusText(person) }}
          roles={roles && namesOf(person.staffRoleIds, roles, REMOVED_ROLE)}
          canDo={roles && thingsOf(person, roles)}
          actions={
            <>
              {history && <HistoryButton {...history} />}
              {actions}
            </>
          }
        />
      }
    >
      {note && <Notice>{note}</Notice>}
      {children}
    </DetailPane>
  );
}
