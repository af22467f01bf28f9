/*
 * Lists voucher entry categories for editing in place, either of one kind or of both together. The
 * optional kind picks the wording and columns, filters the rows and sets the kind of a new
 * category. Each row is edited as a draft of name, kind and retired flag, which is checked for a
 * name and then sent through the API.
 */
import type { VoucherEntryCategory } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { TableColumn } from '@orvane/ui-kit';
import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import { CellChoice } from '../../records/cells.tsx';
import { InlineList } from '../../records/inline-list.tsx';
import { CATEGORY_NAME_MAX, categoryColumn, statusColumn, statusField } from './category-columns.tsx';
import { type ListSettings, nameField, needName } from './setup-columns.tsx';

type Kind = VoucherEntryCategory['kind'];

export const KINDS: readonly { value: Kind; label: string }[] = [
  { value: 'expense', label: 'Expense' },
  { value: 'income', label: 'Income' },
];

const CATEGORY = categoryColumn('Category', 'Built-in categories can’t be changed.');
const OFFERED = statusColumn('Retired: not offered for new entries. Old entries keep it.');
/**
 * Used only in the combined list, since a list of one kind would repeat the same value in each
 * row.
 */
const KIND: TableColumn<VoucherEntryCategory> = {
  key: 'kind',
  header: 'Kind',
  width: '8rem',
  cell: ({ kind }) => KINDS.find(({ value }) => value === kind)?.label,
  sortValue: ({ kind }) => kind,
};

/**
 * Keyed by kind, plus 'both' for a panel without one. A kind added to the contract needs an entry
 * here, or the lookup in the panel no longer type-checks.
 */
const LOOKS = {
  expense: { label: 'Expense categories', word: 'expense category', columns: [CATEGORY, OFFERED] },
  income: { label: 'Income categories', word: 'income category', columns: [CATEGORY, OFFERED] },
  both: { label: 'Expense categories', word: 'category', columns: [CATEGORY, KIND, OFFERED] },
};

/** `rows` (from `ListSettings`) contains both income and expense categories. */
type CategoriesPanelProps = ListSettings<VoucherEntryCategory> & {
  api: Pick<Bridge, 'saveVoucherEntryCategory'>;
  /** Which categories to list. Without it, income and expense categories are both listed. */
  kind?: Kind;
};

/** The list of income or expense categories. The kind of a saved category can't be changed, because its entries depend on it. */
export function CategoriesPanel({ api, rows, kind, ...list }: CategoriesPanelProps) {
  const { label, word, columns } = LOOKS[kind ?? 'both'];
  // The kind can be chosen only for a new row in the combined list. An existing row's draft
  // carries its own kind, so saving sends it back unchanged. An edit also reuses the row's id,
  // while a new row takes newId. The name is trimmed on saving, so ' Tea ' is sent as 'Tea'.
  return (
    <InlineList
      {...list}
      rows={rows.filter(row => kind === undefined || row.kind === kind)}
      label={label}
      rowKey={({ id }) => id}
      columns={columns}
      addLabel={`Add ${word}`}
      newLabel={`New ${word}`}
      empty="No categories yet."
      editable={({ key }) => key === null}
      problems={ENTRY_PROBLEMS}
      blank={{ name: '', kind: kind ?? 'expense', retired: false }}
      fromRow={row => ({ name: row.name, kind: row.kind, retired: row.retired })}
      fields={(draft, set, row) => ({
        name: nameField(draft.name, set, CATEGORY_NAME_MAX),
        ...(row === null &&
          kind === undefined && {
            kind: <CellChoice label="Kind" value={draft.kind} options={KINDS} onChange={kind => set({ kind })} />,
          }),
        offered: statusField(draft.retired, set),
      })}
      check={needName}
      save={(draft, row, newId) =>
        api.saveVoucherEntryCategory({
          id: row?.id ?? newId,
          kind: draft.kind,
          name: draft.name.trim(),
          retired: draft.retired,
        })
      }
    />
  );
}
