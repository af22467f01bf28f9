import { FilterPills, SearchField } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { MoveKeys } from './move-keys.tsx';

type ListFiltersProps<Show extends string> = {
  /** The accessible name of the search box, such as "Search vendors". */
  label: string;
  placeholder: string;
  words: string;
  onWords: (words: string) => void;
  /** The choice of which records are shown, with the number of records for each option. */
  show?: ShowFilter<Show> | undefined;
  /** More filters, shown below the search box. */
  children?: ReactNode;
};

type ShowFilter<Show extends string> = {
  items: readonly { id: Show; label: string }[];
  countOf: (id: Show) => number;
  active: NoInfer<Show> | null;
  onChange: (id: NoInfer<Show> | null) => void;
};

/** The search box and filters above a list of records, with a hint about the arrow keys. */
export const ListFilters = <Show extends string>(props: ListFiltersProps<Show>) => {
  const { label, placeholder, words, onWords, show, children } = props;
  return (
    <div role="group" aria-label="Filters" className="grid gap-2">
      <SearchField label={label} placeholder={placeholder} value={words} onChange={event => onWords(event.target.value)} />
      {show && (
        <FilterPills
          label="Show"
          size="sm"
          items={show.items.map(item => ({ ...item, count: show.countOf(item.id) }))}
          active={show.active}
          onChange={show.onChange}
        />
      )}
      {children}
      <MoveKeys />
    </div>
  );
};
