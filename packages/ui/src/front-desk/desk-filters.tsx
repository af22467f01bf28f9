import type { WorkInvoiceLine } from '@orvane/application';
import { FilterPills, PillMenu } from '@orvane/ui-kit';
import { memo } from 'react';
import { type BoardStatus, PILL_LABELS } from '../invoice-lists/board-status.ts';
import { boardCounts } from './board.ts';
import type { DeskFilter } from './desk-list.ts';

const STATUS_MENU: readonly BoardStatus[] = ['waiting', 'in-the-lab', 'ready', 'handed-over'];

type DeskFiltersProps = {
  filter: DeskFilter;
  onChange: (filter: DeskFilter) => void;
  /** The invoices to count. */
  lines: readonly WorkInvoiceLine[];
  /** The number of invoices with money due. Null until it is loaded, undefined for users who may not see money. */
  due: number | null | undefined;
};

/** Memoized, because counting all invoices of the day on each render would be slow. */
export const DeskFilters = memo(function DeskFilters({ filter, onChange, lines, due }: DeskFiltersProps) {
  const counts = boardCounts(lines);
  const live = STATUS_MENU.reduce((sum, status) => sum + counts[status], 0);
  const options = [
    ...STATUS_MENU.map(id => ({ id, label: PILL_LABELS[id], count: counts[id] })),
    { id: 'cancelled' as const, label: 'Cancelled', count: lines.length - live },
  ];
  return (
    <div role="group" aria-label="Filters" className="flex flex-wrap gap-1">
      <PillMenu
        label="Status"
        text={`All ${live}`}
        size="sm"
        align="start"
        sections={[
          {
            label: 'Status',
            options: [{ id: 'all', label: 'All', count: live }, ...options],
            active: filter === 'due' ? null : filter,
            onChange: id => onChange(options.find(option => option.id === id)?.id ?? null),
          },
        ]}
      />
      {due !== undefined && (
        <FilterPills
          label="Money"
          size="sm"
          items={[{ id: 'due', label: 'Due', ...(due !== null && { count: due, digits: 2 }) }]}
          active={filter === 'due' ? filter : null}
          onChange={onChange}
        />
      )}
    </div>
  );
});
