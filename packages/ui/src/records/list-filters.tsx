import { SearchField } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

type ListFiltersProps = {
  /** As in "Search vendors". */
  label: string;
  placeholder: string;
  words: string;
  onWords: (words: string) => void;
  /** Further filters, below the search. */
  children?: ReactNode;
};

/** What narrows a list of records. */
export const ListFilters = ({ label, placeholder, words, onWords, children }: ListFiltersProps) => (
  <div role="group" aria-label="Filters" className="grid gap-2">
    <SearchField label={label} placeholder={placeholder} value={words} onChange={event => onWords(event.target.value)} />
    {children}
  </div>
);
