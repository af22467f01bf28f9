import { FilterPills, SearchField } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { MoveKeys } from './move-keys.tsx';

type ListFiltersProps<Show extends string> = {
  /** As in "Search vendors". */
  label: string;
  placeholder: string;
  words: string;
  onWords: (words: string) => void;
  /** Which records show, each kind with how many there are. */
  show?: ShowFilter<Show> | undefined;
  /** Further filters, below the search. */
  children?: ReactNode;
};

type ShowFilter<Show extends string> = {
  items: readonly { id: Show; label: string }[];
  countOf: (id: Show) => number;
  active: NoInfer<Show> | null;
  onChange: (id: NoInfer<Show> | null) => void;
};

/** What narrows a list of records, whose keys it names. */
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
