// Filters and sorts the list of staff, and makes the texts that describe a person.
import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import { isPartOfName } from '@orvane/domain';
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

const staffStatus = ({ deactivatedAt }: StaffSummary): Show => (deactivatedAt === null ? 'active' : 'deactivated');

/**
 * Counts in the whole list it is given, whatever words are searched for.
 */
export const countStaffByStatus = (staff: readonly StaffSummary[], show: Show): number =>
  staff.filter(person => staffStatus(person) === show).length;

export type StaffView = { show: Show | null; words: string; order: StaffOrder };

/**
 * Name, title and username are joined into one text, so a search can run across them. If `show` is
 * null, the status doesn't matter.
 */
export function listedStaff(staff: readonly StaffSummary[], { show, words, order }: StaffView): StaffSummary[] {
  // `filter` makes a new array, so the sort below doesn't reorder the caller's list.
  const listed = staff.filter(
    person =>
      (show === null || staffStatus(person) === show) &&
      isPartOfName(words, [[person.name, person.title ?? '', person.username ?? ''].join(' ')]),
  );
  // The server sends the staff sorted by name.
  return order === 'name' ? listed : listed.sort(byTitle);
}

/**
 * A missing title counts as empty text and so comes first. The names decide only if the titles are
 * equal.
 */
const byTitle = (a: StaffSummary, b: StaffSummary) =>
  (a.title ?? '').localeCompare(b.title ?? '') || a.name.localeCompare(b.name);

type Named = Pick<StaffRoleSummary, 'id' | 'name'>;

export function namesOf(ids: readonly string[], known: readonly Named[], unknown: string): string {
  if (ids.length === 0) return 'None';
  // Keeps the order of `ids`. Each unknown id gives its own entry, so two removed roles are named
  // twice.
  return ids.map(id => known.find(one => one.id === id)?.name ?? unknown).join(', ');
}

export const REMOVED_ROLE = 'A removed role';

/**
 * An empty title also falls through to the username. If `roles` is null, the part about roles is
 * left out.
 */
export const rowDetail = ({ title, username, staffRoleIds }: StaffSummary, roles: readonly Named[] | null): string =>
  [title || username || 'No login', ...(roles ? [namesOf(staffRoleIds, roles, REMOVED_ROLE)] : [])].join(' · ');

export const statusText = ({ deactivatedAt }: StaffSummary): string =>
  deactivatedAt === null ? 'Active' : `Deactivated ${dateText(deactivatedAt)}`;

/**
 * Returns a note if the user can't change this person's login because the person also works at another lab. Otherwise returns
 * null.
 */
export function otherLabNote({ worksAtOtherLabs, deactivatedAt }: StaffSummary, companyAdmin: boolean): string | null {
  // This is the same condition under which `PersonActions` offers neither a password reset nor a
  // change of status.
  if (companyAdmin || !worksAtOtherLabs) return null;
  const what = deactivatedAt === null ? 'deactivates them or resets their password' : 'reactivates them';
  return `Also works at another lab: a company admin ${what}.`;
}

/**
 * A permission that several roles share counts once: roles with the permissions a, b and b, c give
 * 3. Ids of removed roles add nothing.
 */
export const countStaffPermissions = ({ staffRoleIds }: StaffSummary, roles: readonly StaffRoleSummary[]): number =>
  new Set(roles.filter(({ id }) => staffRoleIds.includes(id)).flatMap(({ permissions }) => permissions)).size;
