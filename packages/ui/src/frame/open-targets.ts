// On which screen a record opens. A person can open what their menu holds.
import type { Menu } from './menu/menu.ts';
import type { ScreenId } from './menu/screen-table.ts';
import type { Destination } from './navigation.ts';
import type { OpenTarget } from './shell-link.ts';

const PLACES: Readonly<Record<OpenTarget['kind'], { entry: string; screen: ScreenId }>> = {
  'patient-invoice': { entry: 'invoices', screen: 'invoices' },
  test: { entry: 'worklist', screen: 'worklist' },
  /** Not the turnaround, which is another entry of the same screen. */
  collection: { entry: 'reports', screen: 'reports' },
  'voucher-entries': { entry: 'day-book', screen: 'day-book' },
  vendors: { entry: 'vendors', screen: 'vendors' },
  'catalog-test': { entry: 'catalog', screen: 'tests' },
  'cash-count': { entry: 'cash', screen: 'cash-count' },
  patient: { entry: 'patients', screen: 'patients' },
  'new-patient': { entry: 'patients', screen: 'patients' },
};

export function placeOfTarget({ groups }: Menu, kind: OpenTarget['kind']): Destination | null {
  const { entry, screen } = PLACES[kind];
  const group = groups.find(({ entries }) => entries.some(({ id, screens }) => id === entry && screens.includes(screen)));
  return group ? { group: group.id, entry, screen } : null;
}

/** The row of the record in its screen's list; null for what is no record. */
export function rowOfTarget(target: OpenTarget): string | null {
  if (target.kind === 'test') return target.patientInvoiceId;
  return 'id' in target ? target.id : null;
}

/** These name a whole screen, so there is no record to hand it. */
export const isWholeScreen = ({ kind }: OpenTarget): boolean => kind === 'vendors' || kind === 'cash-count';
