import type { Bridge } from '@orvane/requests';
import { useAnswer } from '../../reading/use-answer.ts';

export type StaffMember = Awaited<ReturnType<Bridge['staff']>>[number];

const NOBODY: readonly StaffMember[] = [];

/** The lab's people as this computer holds them; nobody while they are being read, or where they can't be. */
export const useStaff = (api: Pick<Bridge, 'staff'>): readonly StaffMember[] =>
  useAnswer('staff', () => api.staff()).answer ?? NOBODY;

const UUID = /^[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}$/i;

/** This computer's records hold the ids of people, the server's their names. An id is never shown. */
export function personName(person: string | null, staff: readonly StaffMember[]): string | null {
  if (!person) return null;
  const known = staff.find(({ id }) => id.toLowerCase() === person.toLowerCase());
  return known?.name ?? (UUID.test(person) ? null : person);
}
