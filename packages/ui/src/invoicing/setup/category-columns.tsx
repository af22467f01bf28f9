// Columns and fields shared by the lists of expense, income and vendor categories.
import { Pill, type TableColumn } from '@orvane/ui-kit';
import { CellChoice } from '../../records/cells.tsx';

/**
 * No code here applies this limit, so a form that edits a name has to pass it on.
 */
export const CATEGORY_NAME_MAX = 60;

export const STATUS = [
  { value: 'offered', label: 'Yes' },
  { value: 'retired', label: 'Retired' },
];

type Category = { name: string; key: string | null; retired: boolean };

/**
 * A key other than null marks the category as built in. "Rent" with a null key stays "Rent", while
 * "Outlab" with a key becomes "Outlab (built in)".
 */
export const categoryName = ({ name, key }: Pick<Category, 'name' | 'key'>): string =>
  key === null ? name : `${name} (built in)`;

export const categoryColumn = (header: string, hint: string): TableColumn<Category> => ({
  key: 'name',
  header,
  hint,
  cell: row => <strong>{categoryName(row)}</strong>,
  text: categoryName,
  // Sorts by the bare name, so the suffix for built-in categories doesn't affect the order.
  sortValue: ({ name }) => name,
});

export const statusColumn = (hint: string): TableColumn<Category> => ({
  key: 'offered',
  header: 'Offered',
  width: '8rem',
  hint,
  // Only retired categories have a pill, so that they stand out.
  cell: ({ retired }) => (retired ? <Pill>Retired</Pill> : 'Yes'),
  text: ({ retired }) => (retired ? 'Retired' : 'Yes'),
  // Offered gives 0 and retired gives 1, so an ascending sort puts the offered categories first.
  sortValue: ({ retired }) => Number(retired),
});

export const statusField = (retired: boolean, set: (patch: { retired: boolean }) => void) => (
  <CellChoice
    label="Offered"
    value={retired ? 'retired' : 'offered'}
    options={STATUS}
    onChange={value => set({ retired: value === 'retired' })}
  />
);
