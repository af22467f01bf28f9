/*
 * Shows the filters of the lab's list as a row of status buttons and a menu for the rest. Neither
 * component keeps state: the chosen filter and the counts come in as props, and a choice goes out
 * through `onChange`. Both can set the status, so a choice in one replaces that of the other.
 */
import { FilterPills, PillMenu } from '@orvane/ui-kit';
import { type BoardStatus, PILL_LABELS } from '../../invoice-lists/board-status.ts';
import type { Department, LabCounts, LabFilter, Show } from './lab-board.ts';

/** The statuses with a filter button of their own. All others are in a menu. */
const PILL_STATUSES: readonly BoardStatus[] = ['in-the-lab', 'ready'];
const MENU_STATUSES: readonly BoardStatus[] = ['waiting', 'handed-over'];

const SHOW_OPTIONS: readonly { id: Show; label: string }[] = [
  { id: 'late', label: 'Late' },
  { id: 'approval', label: 'For approval' },
  { id: 'mine', label: 'Mine' },
];

type FilterProps = {
  filter: LabFilter;
  counts: LabCounts;
  /**
   * Receives only the filter that changed, so the parent must merge it into the current ones. Null
   * clears a filter.
   */
  onChange: (change: Partial<LabFilter>) => void;
};

/**
 * Stands for the status null in the buttons, so it must differ from every `BoardStatus`.
 */
const ALL = 'all';

export function StatusPills({ filter, counts, onChange }: FilterProps) {
  return (
    <FilterPills
      label="Status"
      size="sm"
      items={[
        { id: ALL, label: 'All', count: counts.all, digits: 3 },
        ...PILL_STATUSES.map(id => ({ id, label: PILL_LABELS[id], count: counts.status[id], digits: 2 })),
      ]}
      active={filter.status ?? ALL}
      onChange={id => onChange({ status: id === ALL ? null : id })}
    />
  );
}

type MoreFiltersProps = FilterProps & { seesWork: boolean; departments: readonly Department[] };

export function MoreFilters({ filter, counts, onChange, seesWork, departments }: MoreFiltersProps) {
  // "For approval" is hidden while nothing waits for it, but stays if it is chosen, so that the
  // user can still see and clear it.
  const shows = SHOW_OPTIONS.filter(
    ({ id }) => (id !== 'mine' || seesWork) && (id !== 'approval' || counts.show.approval > 0 || filter.show === 'approval'),
  );
  const { department } = filter;
  // Compares codes, not objects, because `workIndex` creates new department objects each time it
  // runs.
  const isGone = department !== null && !departments.some(({ code }) => code === department.code);
  // A chosen department stays in the menu until the filter is cleared, even if all tests of this department are finished.
  const offered = isGone ? [...departments, department] : departments;
  return (
    <PillMenu
      label="More filters"
      size="sm"
      sections={[
        {
          label: 'Status',
          options: MENU_STATUSES.map(id => ({ id, label: PILL_LABELS[id], count: counts.status[id] })),
          active: filter.status,
          // An id that isn't found here becomes null, which clears the status.
          onChange: id => onChange({ status: MENU_STATUSES.find(status => status === id) ?? null }),
        },
        {
          label: 'Show',
          options: shows.map(({ id, label }) => ({ id, label, count: counts.show[id] })),
          active: filter.show,
          onChange: id => onChange({ show: shows.find(show => show.id === id)?.id ?? null }),
        },
        {
          label: 'Department',
          options:
            offered.length < 2 && department === null
              ? []
              : offered.map(({ code, name }) => ({ id: code, label: name, count: counts.department.get(code) ?? 0 })),
          active: department?.code ?? null,
          // Looks in `offered`, not `departments`, so that a department without tests can still be
          // found. The filter needs the whole object, not the code.
          onChange: id => onChange({ department: offered.find(({ code }) => code === id) ?? null }),
        },
      ]}
    />
  );
}
