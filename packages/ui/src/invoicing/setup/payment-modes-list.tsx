/*
 * Shows the payment modes as a table whose rows are edited in place. `fromRow` or `blank` fills a
 * draft, the fields patch it through `set`, `checkCoded` can stop it, and `save` sends it with the
 * name trimmed and the code settled by `modeCode`. The code can be typed only in a new row,
 * because a saved mode is known by it.
 */
import type { PaymentMode } from '@orvane/contracts';
import type { TableColumn } from '@orvane/ui-kit';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { CellChoice } from '../../records/cells.tsx';
import { InlineList } from '../../records/inline-list.tsx';
import { checkCoded, modeCode } from './setup-codes.ts';
import {
  codeColumn,
  codeField,
  type ListSettings,
  nameColumn,
  nameField,
  visibilityColumn,
  visibilityField,
} from './setup-columns.tsx';
import { SETUP_PROBLEMS } from './setup-problems.ts';

/**
 * The choice works with words but the draft holds a boolean, so `fields` translates both ways:
 * "yes" is true and "no" is false.
 */
const yesNo = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
];

/**
 * A mode without `atCounter` counts as offered at the counter. `fromRow` has the same default, so
 * the table and the form agree.
 */
const isAtCounter = ({ atCounter = true }: PaymentMode) => (atCounter ? 'Yes' : 'No');

/**
 * The column keys name, code, offered and counter are also the keys that `fields` returns, so
 * change them together.
 */
const COLUMNS: readonly TableColumn<PaymentMode>[] = [
  nameColumn('Payment mode'),
  codeColumn,
  visibilityColumn,
  {
    key: 'counter',
    header: 'At the counter',
    shortHeader: 'Counter',
    width: '6.75rem',
    hint: 'No: not offered when a patient pays (for example, bank transfer). It can still be used for other payments, such as paying a vendor.',
    cell: isAtCounter,
    sortValue: isAtCounter,
  },
];

type PaymentModesListProps = ListSettings & { api: Pick<Bridge, 'savePaymentMode'>; rows: readonly PaymentMode[] };

/** How patients and clients pay. */
export const PaymentModesList = ({ api, ...list }: PaymentModesListProps) => (
  <InlineList
    {...list}
    label="Payment modes"
    rowKey={({ code }) => code}
    rowName={({ name }) => name}
    columns={COLUMNS}
    addLabel="Add payment mode"
    newLabel="New payment mode"
    empty="No payment modes yet."
    problems={SETUP_PROBLEMS}
    blank={{ code: '', name: '', hidden: false, atCounter: true }}
    fromRow={({ code, name, hidden, atCounter = true }) => ({ code, name, hidden, atCounter })}
    fields={(draft, set, row) => ({
      name: nameField(draft.name, set),
      ...(row === null && { code: codeField(draft.code, set) }),
      offered: visibilityField(draft.hidden, set),
      counter: (
        <CellChoice
          label="At the counter"
          value={draft.atCounter ? 'yes' : 'no'}
          options={yesNo}
          onChange={value => set({ atCounter: value === 'yes' })}
        />
      ),
    })}
    check={(draft, row) => checkCoded(draft, row, list.rows)}
    save={({ code, name, hidden, atCounter }, row) =>
      api.savePaymentMode({ code: modeCode(code, row), name: name.trim(), hidden, atCounter })
    }
    fill={false}
  />
);
