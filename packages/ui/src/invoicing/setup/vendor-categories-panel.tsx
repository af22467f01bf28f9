import type { VendorCategory, VoucherEntryCategory } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { TableColumn } from '@orvane/ui-kit';
import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import { CellChoice } from '../../records/cells.tsx';
import { InlineList } from '../../records/inline-list.tsx';
import { CATEGORY_NAME_MAX, categoryColumn, statusColumn, statusField } from './category-columns.tsx';
import { type ListSettings, nameField, needName } from './setup-columns.tsx';

/** The key of the built-in vendor category for outside labs. This category can't be renamed or retired. */
const OUTLAB = 'outlab';

const offeredExpenses = (categories: readonly VoucherEntryCategory[]) =>
  categories.filter(({ kind, retired }) => kind === 'expense' && !retired);

/**
 * The default expense category for a new vendor category: "Other" if the lab has created it, or else the first one offered. Empty
 * if there is none.
 */
export function chooseExpenseForVendorCategory(categories: readonly VoucherEntryCategory[]): string {
  const offered = offeredExpenses(categories);
  return (offered.find(({ key, name }) => key === null && name === 'Other') ?? offered[0])?.id ?? '';
}

/** The expense categories to choose from. A retired one is only offered if the vendor category already has it. */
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
  /** All income and expense categories. */
  voucherEntryCategories: readonly VoucherEntryCategory[];
};

/** The list of vendor categories. Each has a default expense category for payments to its vendors. */
export function VendorCategoriesPanel({ api, voucherEntryCategories, ...list }: VendorCategoriesPanelProps) {
  const start = chooseExpenseForVendorCategory(voucherEntryCategories);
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
