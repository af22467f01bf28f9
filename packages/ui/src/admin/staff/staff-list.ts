// The lab's people as the staff screen lists them.
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { isPartOf } from '@orvane/domain';
import { dateText } from '../../words/date-texts.ts';

export type Show = 'active' | 'deactivated';

export const SHOW_ITEMS: readonly { id: Show; label: string }[] = [
  { id: 'active', label: 'Active' },
  { id: 'deactivated', label: 'Deactivated' },
];

type StaffOrder = 'name' | 'title';

export const SORTS: readonly { value: StaffOrder; label: string }[] = [
  { value: 'name', label: 'Name' },
  { value: 'title', label: 'Title' },
];

const standing = ({ deactivatedAt }: StaffSummary): Show => (deactivatedAt === null ? 'active' : 'deactivated');

export const countOf = (staff: readonly StaffSummary[], show: Show): number =>
  staff.filter(person => standing(person) === show).length;

export type StaffView = { show: Show | null; words: string; order: StaffOrder };

export function listedStaff(staff: readonly StaffSummary[], { show, words, order }: StaffView): StaffSummary[] {
  const listed = staff.filter(
    person =>
      (show === null || standing(person) === show) &&
      isPartOf(words, [[person.name, person.title ?? '', person.username ?? ''].join(' ')]),
  );
  // By name is how the server lists them.
  return order === 'name' ? listed : listed.sort(byTitle);
}

const byTitle = (a: StaffSummary, b: StaffSummary) =>
  (a.title ?? '').localeCompare(b.title ?? '') || a.name.localeCompare(b.name);

type Named = Pick<StaffRoleSummary, 'id' | 'name'>;

export function namesOf(ids: readonly string[], known: readonly Named[], unknown: string): string {
  if (ids.length === 0) return 'None';
  return ids.map(id => known.find(one => one.id === id)?.name ?? unknown).join(', ');
}

/** In the place of the name of a role that is gone. */
export const REMOVED_ROLE = 'A removed role';

export const rowDetail = ({ title, username, staffRoleIds }: StaffSummary, roles: readonly Named[] | null): string =>
  [title || username || 'No login', ...(roles ? [namesOf(staffRoleIds, roles, REMOVED_ROLE)] : [])].join(' · ');

export const statusText = ({ deactivatedAt }: StaffSummary): string =>
  deactivatedAt === null ? 'Active' : `Deactivated ${dateText(deactivatedAt)}`;

/** Over the form of someone whose login isn't this lab's alone, for those who administer only this lab. */
export function otherLabNote({ worksAtOtherLabs, deactivatedAt }: StaffSummary, companyAdmin: boolean): string | null {
  if (companyAdmin || !worksAtOtherLabs) return null;
  const what = deactivatedAt === null ? 'deactivates them or resets their password' : 'reactivates them';
  return `Also works at another lab: a company admin ${what}.`;
}

/** How many different things the person's roles let them do. */
export const thingsOf = ({ staffRoleIds }: StaffSummary, roles: readonly StaffRoleSummary[]): number =>
  new Set(roles.filter(({ id }) => staffRoleIds.includes(id)).flatMap(({ permissions }) => permissions)).size;
