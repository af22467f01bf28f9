import type { InvoicingSetup, Vendor, VendorInvoiceReceived, VendorOpeningBalanceSet } from '@orvane/contracts';
import { calendarDate, DomainError } from '@orvane/domain';
import { readSetup } from '../invoicing/index.ts';
import { type FinanceContext, storeAndQueueChange } from '../store/index.ts';
import { checkAmount, type FinanceDeps, financeRecordBase, optionalText, requireAll } from './office-rules.ts';

/** Returns a vendor, such as an outside lab. Throws if the vendor is unknown or retired. */
export function checkLab(setup: InvoicingSetup, vendorId: string): Vendor {
  const vendor = setup.vendors?.find(({ id, retired }) => id === vendorId && !retired);
  if (!vendor) throw new DomainError('VENDOR_NOT_FOUND', 'Choose a vendor from the list.');
  return vendor;
}

export function checkPeriod(setup: InvoicingSetup, vendor: Vendor, from: string | null, to: string | null): void {
  if (from === null && to === null) return;
  if (from === null || to === null || from > to) {
    throw new DomainError('PERIOD_INVALID', 'Give both ends of the period, the first not after the last.');
  }
  // If this computer doesn't know the vendor's category, this check is skipped. Then only the lab's server can check whether the
  // vendor is an outside lab.
  const category = setup.vendorCategories?.find(({ id }) => id === vendor.categoryId);
  if (category && category.key !== 'outlab') {
    throw new DomainError('NOT_AN_OUTLAB', 'Only an outlab can invoice for a period.');
  }
}

export function checkCategory({ voucherEntryCategories }: InvoicingSetup, categoryId: string | null): void {
  if (categoryId === null || !voucherEntryCategories) return;
  if (!voucherEntryCategories.some(({ id, kind, retired }) => id === categoryId && kind === 'expense' && !retired)) {
    throw new DomainError('CATEGORY_NOT_FOUND', 'Choose a category from the list.');
  }
}

export async function recordVendorInvoice(
  deps: FinanceDeps,
  ctx: FinanceContext,
  input: VendorInvoiceReceived,
): Promise<{ id: string }> {
  requireAll(ctx, 'voucher-entries.manage');
  const setup = await readSetup(deps.setup);
  const vendor = checkLab(setup, input.vendorId);
  checkAmount(input.amountPaise, false);
  const { periodFrom = null, periodTo = null, voucherEntryCategoryId = null } = input;
  checkPeriod(setup, vendor, periodFrom, periodTo);
  checkCategory(setup, voucherEntryCategoryId);
  return deps.uow.run(tx => {
    const making = { ctx, ids: deps.ids, now: deps.clock.now() };
    if (input.labBusinessDay !== calendarDate(making.now, ctx.timeZone)) {
      throw new DomainError('LAB_BUSINESS_DAY_MISMATCH', 'A vendor charge is recorded on its own day.');
    }
    const id = deps.ids.next();
    storeAndQueueChange(tx.changes, making, { type: 'VendorInvoiceReceived', id, payload: chargePayload(input) }, read =>
      tx.finance.addVendorEntry({ type: 'vendor-invoice', ...read, ...financeRecordBase(making, id) }),
    );
    return { id };
  });
}

/** Trims the texts of a vendor's invoice and leaves out its empty fields. */
function chargePayload({ vendorId, labBusinessDay, amountPaise, note, ...rest }: VendorInvoiceReceived): VendorInvoiceReceived {
  const invoiceNumber = optionalText(rest.invoiceNumber);
  const { periodFrom, periodTo, voucherEntryCategoryId, forTests } = rest;
  return {
    vendorId,
    labBusinessDay,
    amountPaise,
    note: optionalText(note),
    ...(invoiceNumber && { invoiceNumber }),
    ...(periodFrom && { periodFrom }),
    ...(periodTo && { periodTo }),
    ...(voucherEntryCategoryId && { voucherEntryCategoryId }),
    ...(forTests !== undefined && { forTests }),
  };
}

/** Records what the lab owed a vendor before it used this system. */
export async function setVendorOpeningBalance(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { vendorId, asOf, amountPaise, note }: VendorOpeningBalanceSet,
): Promise<{ id: string }> {
  requireAll(ctx, 'voucher-entries.manage', 'lab-settings.manage');
  checkLab(await readSetup(deps.setup), vendorId);
  checkAmount(amountPaise, true);
  return deps.uow.run(tx => {
    const making = { ctx, ids: deps.ids, now: deps.clock.now() };
    const payload = { vendorId, asOf, amountPaise, note: optionalText(note) };
    const id = deps.ids.next();
    storeAndQueueChange(tx.changes, making, { type: 'VendorOpeningBalanceSet', id, payload }, read =>
      tx.finance.addVendorEntry({ type: 'vendor-opening-balance', ...read, ...financeRecordBase(making, id) }),
    );
    return { id };
  });
}
