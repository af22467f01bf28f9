import { RecordCard } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { count } from '../../words/count.ts';
import { joined } from '../../words/joined.ts';

type StaffCardProps = {
  person: {
    name: string;
    title?: string | null | undefined;
    username: string | null;
    deactivatedText: string | null;
    worksAtOtherLabs: boolean;
  };
  /** The names of their roles here; null while roles can't be read. */
  roles: string | null;
  /** How many things their roles let them do. */
  canDo: number | null;
  actions?: ReactNode;
};

/** One person at a glance. */
export function StaffCard({ person, roles, canDo, actions }: StaffCardProps) {
  const { name, title, username, deactivatedText, worksAtOtherLabs } = person;
  const line = [
    username === null ? 'No login' : `Logs in as ${username}`,
    worksAtOtherLabs && 'Also works at another lab',
    deactivatedText,
  ];
  return (
    <RecordCard
      label="Staff card"
      title={name}
      aside={title}
      line={joined(...line)}
      facts={[
        ...(roles === null ? [] : [{ label: 'Roles here', value: roles }]),
        ...(canDo === null ? [] : [{ label: 'Can do', value: count(canDo, 'thing', 'things') }]),
      ]}
      actions={actions}
    />
  );
}
