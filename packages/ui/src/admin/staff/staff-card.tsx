import { RecordCard } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';

type StaffCardProps = {
  person: {
    name: string;
    title?: string | null | undefined;
    username: string | null;
    deactivatedText: string | null;
    worksAtOtherLabs: boolean;
  };
  /** The names of the person's roles at this lab, or null if the user may not see roles. */
  roles: string | null;
  /** The number of different permissions that the person's roles include, or null if the user may not see roles. */
  canDo: number | null;
  actions?: ReactNode;
};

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
      line={joinWithDots(...line)}
      facts={[
        ...(roles === null ? [] : [{ label: 'Roles here', value: roles }]),
        ...(canDo === null ? [] : [{ label: 'Can do', value: count(canDo, 'thing', 'things') }]),
      ]}
      actions={actions}
    />
  );
}
