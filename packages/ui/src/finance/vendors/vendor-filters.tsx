/*
 * Draws the search box, the status pills and the category menu for the vendor list. It keeps no
 * state: each control passes only the field it changes to `look`, and the result has to come back
 * in through `view`.
 */
import type { VendorBalance } from '@orvane/contracts';
import { FilterPills, PillMenu } from '@orvane/ui-kit';
import { ListFilters } from '../../records/list-filters.tsx';
import { categoryFilterOptions, matches, SHOW_ITEMS, type VendorsView } from './vendor-list.ts';

type VendorFiltersProps = {
  /**
   * The counts are taken from this list, so it must not be filtered already. Pill counts ignore
   * the search words and the category, while the category counts follow the selected pill.
   */
  vendors: readonly VendorBalance[];
  view: VendorsView;
  look: (change: Partial<VendorsView>) => void;
};

export const VendorFilters = ({ vendors, view, look }: VendorFiltersProps) => (
  <ListFilters label="Search vendors" placeholder="Search by name" words={view.words} onWords={words => look({ words })}>
    <div className="flex flex-wrap gap-1">
      <FilterPills
        label="Show"
        size="sm"
        items={SHOW_ITEMS.map(item => ({ ...item, count: vendors.filter(one => matches(one, item.id)).length }))}
        active={view.show}
        onChange={show => look({ show: show ?? 'all' })}
      />
      <PillMenu
        label="Category"
        text="Category"
        size="sm"
        sections={[
          {
            label: 'Category',
            options: categoryFilterOptions(vendors, view.show),
            active: view.categoryId,
            onChange: categoryId => look({ categoryId }),
          },
        ]}
      />
    </div>
  </ListFilters>
);
