/*
 * Lets the user edit discount reasons in an inline list, each with a name, a code and a
 * visibility. The code identifies the row and can be typed only while the reason is new. Before
 * saving, `checkCoded` gets the draft together with the loaded rows, and `reasonCode` then gives
 * the code to store.
 */
import type { PatientInvoiceDiscountReason } from '@orvane/contracts';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { InlineList } from '../../records/inline-list.tsx';
import { checkCoded, reasonCode } from './setup-codes.ts';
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

const COLUMNS = [nameColumn('Reason'), codeColumn, visibilityColumn];

/**
 * `api` is used by `save` alone and is not passed on to the inline list.
 */
type InvoiceDiscountReasonsListProps = ListSettings & {
  api: Pick<Bridge, 'savePatientInvoiceDiscountReason'>;
  /**
   * Named here because `check` reads the rows itself, in addition to passing them on.
   */
  rows: readonly PatientInvoiceDiscountReason[];
};

/** Why a discount is given. */
export const InvoiceDiscountReasonsList = ({ api, ...list }: InvoiceDiscountReasonsListProps) => (
  <InlineList
    {...list}
    label="Discount reasons"
    rowKey={({ code }) => code}
    rowName={({ name }) => name}
    columns={COLUMNS}
    addLabel="Add discount reason"
    newLabel="New discount reason"
    empty="No discount reasons yet."
    problems={SETUP_PROBLEMS}
    blank={{ code: '', name: '', hidden: false }}
    fromRow={({ code, name, hidden }) => ({ code, name, hidden })}
    fields={(draft, set, row) => ({
      name: nameField(draft.name, set),
      ...(row === null && { code: codeField(draft.code, set) }),
      offered: visibilityField(draft.hidden, set),
    })}
    check={(draft, row) => checkCoded(draft, row, list.rows)}
    save={({ code, name, hidden }, row) =>
      api.savePatientInvoiceDiscountReason({ code: reasonCode(code, row), name: name.trim(), hidden })
    }
    fill={false}
  />
);
