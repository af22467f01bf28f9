// The lists of payment modes and discount reasons. Each entry has a code that can't be changed later, because invoices refer to
// it.
import type { PatientInvoiceDiscountReason, PaymentMode } from '@orvane/contracts';
import { CASH_MODE } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import type { TableColumn } from '@orvane/ui-kit';
import { CellChoice } from '../../records/cells.tsx';
import { InlineList } from '../../records/inline-list.tsx';
import {
  codeColumn,
  codeField,
  type ListSettings,
  nameColumn,
  nameField,
  needName,
  visibilityColumn,
  visibilityField,
} from './setup-columns.tsx';
import { CODE_TAKEN, SETUP_PROBLEMS } from './setup-problems.ts';

type Coded = PatientInvoiceDiscountReason;

const BLANK: Coded = { code: '', name: '', hidden: false };

const columnsOf = (header: string) => [nameColumn(header), codeColumn, visibilityColumn];

const codedFields = (draft: Coded, set: (patch: Partial<Coded>) => void, row: Coded | null) => ({
  name: nameField(draft.name, set),
  ...(row === null && { code: codeField(draft.code, set) }),
  offered: visibilityField(draft.hidden, set),
});

type Known = Pick<Coded, 'code'>;

/**
 * Checks a payment mode or discount reason, and returns the first error or null. A new record must not reuse a code. Otherwise
 * old invoices with that code would show the new record's name.
 */
export function checkCoded(draft: Omit<Coded, 'hidden'>, saved: Known | null, rows: readonly Known[]): string | null {
  const code = draft.code.trim().toLowerCase();
  if (code === '') return 'Enter a short code, such as UPI.';
  return needName(draft) ?? (saved === null && isTaken(code, rows) ? CODE_TAKEN : null);
}

const isTaken = (code: string, rows: readonly Known[]) => rows.some(row => row.code.toLowerCase() === code.trim().toLowerCase());

/** The code to save. A new code is stored in upper case, an existing one stays as it is. */
export const reasonCode = (typed: string, saved: Known | null): string => saved?.code ?? typed.trim().toUpperCase();

/**
 * The code of a payment mode. A new mode typed as "Cash" gets the exact code `CASH_MODE`, because only that one counts towards
 * the cash drawer.
 */
export const modeCode = (typed: string, saved: Known | null): string =>
  saved === null && typed.trim().toLowerCase() === CASH_MODE ? CASH_MODE : reasonCode(typed, saved);

/** The properties shared by the lists of payment modes and discount reasons. */
const coded = ({ rows }: { rows: readonly Known[] }) => ({
  rowKey: ({ code }: Known) => code,
  problems: SETUP_PROBLEMS,
  check: (draft: Coded, saved: Known | null) => checkCoded(draft, saved, rows),
});

/** Loads the list again before saving, because another computer may have used the code in the meantime. */
async function needFreeCode(code: string, { readRows }: { readRows: () => Promise<readonly Known[]> }) {
  if (isTaken(code, await readRows())) throw new Error('CODE_TAKEN');
}

const REASON_COLUMNS = columnsOf('Reason');

type InvoiceDiscountReasonsListProps = ListSettings<PatientInvoiceDiscountReason> & {
  api: Pick<Bridge, 'savePatientInvoiceDiscountReason'>;
};

export const InvoiceDiscountReasonsList = ({ api, ...list }: InvoiceDiscountReasonsListProps) => (
  <InlineList
    {...list}
    {...coded(list)}
    label="Discount reasons"
    columns={REASON_COLUMNS}
    addLabel="Add discount reason"
    newLabel="New discount reason"
    empty="No discount reasons yet."
    blank={BLANK}
    fromRow={reason => reason}
    fields={codedFields}
    save={async ({ code, name, hidden }, row) => {
      if (!row) await needFreeCode(code, list);
      return api.savePatientInvoiceDiscountReason({ code: reasonCode(code, row), name: name.trim(), hidden });
    }}
  />
);

const yesNo = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
];

const isAtCounter = ({ atCounter = true }: PaymentMode) => (atCounter ? 'Yes' : 'No');

const MODE_COLUMNS: readonly TableColumn<PaymentMode>[] = [
  ...columnsOf('Payment mode'),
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

type PaymentModesListProps = ListSettings<PaymentMode> & { api: Pick<Bridge, 'savePaymentMode'> };

export const PaymentModesList = ({ api, ...list }: PaymentModesListProps) => (
  <InlineList
    {...list}
    {...coded(list)}
    label="Payment modes"
    columns={MODE_COLUMNS}
    addLabel="Add payment mode"
    newLabel="New payment mode"
    empty="No payment modes yet."
    blank={{ ...BLANK, atCounter: true }}
    fromRow={({ atCounter = true, ...mode }) => ({ ...mode, atCounter })}
    fields={(draft, set, row) => ({
      ...codedFields(draft, set, row),
      counter: (
        <CellChoice
          label="At the counter"
          value={draft.atCounter ? 'yes' : 'no'}
          options={yesNo}
          onChange={value => set({ atCounter: value === 'yes' })}
        />
      ),
    })}
    save={async ({ code, name, hidden, atCounter }, row) => {
      if (!row) await needFreeCode(code, list);
      return api.savePaymentMode({ code: modeCode(code, row), name: name.trim(), hidden, atCounter });
    }}
  />
);
