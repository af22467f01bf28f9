import type { VendorCategory, VoucherEntryCategory } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { TableColumn } from '@orvane/ui-kit';
import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import { CellChoice } from '../../records/cells.tsx';
import { InlineList } from '../../records/inline-list.tsx';
import { CATEGORY_NAME_MAX, categoryColumn, statusColumn, statusField } from './category-columns.tsx';
import { type ListSettings, nameField, needName } from './setup-columns.tsx';

/** The built-in category whose name and standing can't change. */
const OUTLAB = 'outlab';

const offeredExpenses = (categories: readonly VoucherEntryCategory[]) =>
  categories.filter(({ kind, retired }) => kind === 'expense' && !retired);

/** What a vendor category starts with: the lab's own "Other", else the first one offered; empty when there is none. */
export function defaultExpense(categories: readonly VoucherEntryCategory[]): string {
  const offered = offeredExpenses(categories);
  return (offered.find(({ key, name }) => key === null && name === 'Other') ?? offered[0])?.id ?? '';
}

/** The category that the row has already stays among its choices, retired or not. */
export const expenseChoices = (categories: readonly VoucherEntryCategory[], row: VendorCategory | null) =>
  categories
    .filter(({ id, kind, retired }) => kind === 'expense' && (!retired || id === row?.voucherEntryCategoryId))
    .map(({ id, name }) => ({ value: id, label: name }));

function columnsFor(categories: readonly VoucherEntryCategory[]): TableColumn<VendorCategory>[] {
  const expenseName = ({ voucherEntryCategoryId: id }: VendorCategory) =>
    id === null ? 'Payer chooses' : (categories.find(category => category.id === id)?.name ?? '');
  return [
    categoryColumn('Vendor category', 'The Outlab category is built in: it can’t be renamed or retired.'),
    {
      key: 'expense',
      header: 'Default expense category',
      shortHeader: 'Expense category',
      hint: 'Payments to vendors in this category are recorded under this expense category. Other is used unless you choose one.',
      cell: expenseName,
      sortValue: expenseName,
    },
    statusColumn('Retired: not offered for new vendors. Existing vendors keep it.'),
  ];
}

type VendorCategoriesPanelProps = ListSettings<VendorCategory> & {
  api: Pick<Bridge, 'saveVendorCategory'>;
  /** Of every kind. */
  voucherEntryCategories: readonly VoucherEntryCategory[];
};

/** The kinds of vendors, each with what its payments are filed under. */
export function VendorCategoriesPanel({ api, voucherEntryCategories, ...list }: VendorCategoriesPanelProps) {
  const start = defaultExpense(voucherEntryCategories);
  return (
    <InlineList
      {...list}
      label="Vendor categories"
      rowKey={({ id }) => id}
      columns={columnsFor(voucherEntryCategories)}
      addLabel="Add vendor category"
      newLabel="New vendor category"
      empty="No vendor categories yet."
      problems={ENTRY_PROBLEMS}
      blank={{ name: '', expense: start, retired: false }}
      fromRow={({ name, voucherEntryCategoryId, retired }) => ({ name, expense: voucherEntryCategoryId ?? start, retired })}
      fields={(draft, set, row) => ({
        ...(row?.key !== OUTLAB && {
          name: nameField(draft.name, set, CATEGORY_NAME_MAX),
          offered: statusField(draft.retired, set),
        }),
        expense: (
          <CellChoice
            label="Default expense category"
            value={draft.expense}
            options={expenseChoices(voucherEntryCategories, row)}
            onChange={expense => set({ expense })}
          />
        ),
      })}
      check={draft => needName(draft) ?? (draft.expense === '' ? 'Choose a default expense category.' : null)}
      save={({ name, expense, retired }, row, newId) =>
        api.saveVendorCategory({ id: row?.id ?? newId, name: name.trim(), voucherEntryCategoryId: expense, retired })
      }
    />
  );
}
