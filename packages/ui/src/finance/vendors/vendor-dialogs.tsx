// The dialogs that change a vendor's account. If the user selects another vendor, an open dialog keeps its vendor.
import type { SavedVendorCategory, VendorBalance } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Notice } from '@orvane/ui-kit';
import { useAnswer } from '../../reading/use-answer.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { formatRupees } from '../../words/money-text.ts';
import { ClosedMonthWarning } from '../day-book/closed-month-warning.tsx';
import { findLatestClosedMonth } from '../day-book/find-latest-closed-month.ts';
import { VoidForm } from '../day-book/void-form.tsx';
import { AmountForm, ONLY_TODAY } from './amount-form.tsx';
import { LINE_NAMES, type VendorLine } from './ledger-rows.ts';
import { isOutlab } from './vendor-list.ts';

/**
 * A void carries its ledger line, so this dialog can't be requested without saying which line to
 * void.
 */
export type VendorDialogKind = { kind: 'invoice' | 'opening' } | { kind: 'void'; line: VendorLine };

type VendorDialogProps = {
  api: Pick<Bridge, 'recordVendorInvoice' | 'setVendorOpeningBalance' | 'voidEntry' | 'moneyMonths'>;
  asked: VendorDialogKind;
  vendor: VendorBalance;
  /**
   * Used only to find the expense category that an invoice from this vendor starts with.
   */
  vendorCategories: readonly SavedVendorCategory[];
  expenseCategories: readonly { id: string; name: string }[];
  timeZone: string;
  onDone: () => void;
  onClose: () => void;
  onDraft: ReportDraft;
};

/**
 * Chooses the dialog by `asked.kind`. Invoices and opening balances share `AmountForm` and differ
 * in its props, while a void asks for a reason instead of an amount.
 */
export function VendorEntryDialog(props: VendorDialogProps) {
  const { api, asked, vendor, vendorCategories, expenseCategories, timeZone, onDone, onClose, onDraft } = props;
  // Only the opening balance shows the closed-month warning, so the key is null for the other
  // kinds. The hook call itself must stay outside the `switch`, because React needs the same hooks
  // in every render.
  const months = useAnswer(asked.kind === 'opening' ? 'months' : null, () => api.moneyMonths());
  const form = {
    timeZone,
    // The invoice form sets its own `dayNote` after spreading `form`, which replaces this one. If
    // the spread came last, this warning would win.
    dayNote: (day: string) => <ClosedMonthWarning day={day} closedThrough={findLatestClosedMonth(months)} />,
    onDone,
    onClose,
    onDraft,
  };
  const { id: vendorId, name } = vendor;
  switch (asked.kind) {
    // The notice tests for an empty day first, because '' sorts before any date text and would
    // count as a past day. Fields that are null are left out of the request instead of being sent
    // as null. The period goes out only if both ends are set: a start without an end sends
    // neither. If the vendor's category isn't found or has no linked expense category, the form
    // gets null as its default.
    case 'invoice':
      return (
        <AmountForm
          {...form}
          heading={`Invoice received from ${name}`}
          title="Invoice received"
          dayLabel="Invoice date"
          dayNote={(day, today) => day !== '' && day < today && <Notice>{ONLY_TODAY}</Notice>}
          allowZero={false}
          purpose={{
            outlab: isOutlab(vendor),
            categories: expenseCategories,
            defaultCategoryId: vendorCategories.find(({ id }) => id === vendor.categoryId)?.voucherEntryCategoryId ?? null,
          }}
          save={({ day, amountPaise, note, invoiceNumber, periodFrom, periodTo, forTests, voucherEntryCategoryId }) =>
            api.recordVendorInvoice({
              vendorId,
              labBusinessDay: day,
              amountPaise,
              note,
              ...(invoiceNumber !== null && { invoiceNumber }),
              ...(periodFrom !== null && periodTo !== null && { periodFrom, periodTo }),
              ...(forTests !== null && { forTests }),
              ...(voucherEntryCategoryId !== null && { voucherEntryCategoryId }),
            })
          }
        />
      );
    // Zero is allowed here, unlike for an invoice. The chosen day is sent as `asOf`.
    case 'opening':
      return (
        <AmountForm
          {...form}
          heading={`Opening balance for ${name}`}
          title="Opening balance"
          dayLabel="Owed as of"
          allowZero
          purpose={null}
          save={({ day, amountPaise, note }) => api.setVendorOpeningBalance({ vendorId, asOf: day, amountPaise, note })}
        />
      );
    case 'void':
      return (
        <VoidLine
          line={asked.line}
          save={reason => api.voidEntry({ target: 'vendor-entry', targetId: asked.line.id, reason })}
          onDone={onDone}
          onClose={onClose}
          onDraft={onDraft}
        />
      );
  }
}

type VoidLineProps = Pick<VendorDialogProps, 'onDone' | 'onClose' | 'onDraft'> & {
  line: VendorLine;
  /** Voids the line and stores the user's reason. Rejects with an error code if voiding is refused. */
  save: (reason: string) => Promise<unknown>;
};

/** The dialog that voids one line of a vendor's ledger. */
const VoidLine = ({ line: { kind, amountPaise, day }, save, onDone, ...rest }: VoidLineProps) => (
  <VoidForm
    {...rest}
    title="Void this line"
    explanation={`${LINE_NAMES[kind]} of ${formatRupees(amountPaise)} on ${day}. It stays on record, marked as voided with your reason.`}
    confirmLabel="Void"
    onVoid={async reason => {
      // If this rejects, `onDone` doesn't run and the error passes on to `VoidForm`, so a refused
      // void is never reported as done.
      await save(reason);
      onDone();
    }}
  />
);
