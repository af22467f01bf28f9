/*
 * Checks a draft against the setup and the catalog and works out its prices, totals, discount
 * status and ready time, without storing anything. `priceDraft` runs the steps in an order that
 * matters: the channel decides which clients are valid, the client decides who pays, and the payer
 * decides the price of each item. The discount is checked twice, first by itself and then against
 * the sum of the items. The only outside input besides the arguments is none: the time, too, is
 * passed in, so equal arguments give equal results.
 */
import type { CatalogSnapshot, Client, DiscountStatus, InvoicingSetup, PatientInvoiceChannel } from '@orvane/contracts';
import {
  DomainError,
  findIncludingItem,
  isMeasuredBy,
  itemPrice,
  patientInvoiceTotals,
  readyAt,
  withinLimit,
} from '@orvane/domain';
import type { CounterContext } from '../store/index.ts';
import type { DraftItem, PatientInvoiceDraft, PricedDraft, PricedItem } from './draft.ts';
import { findSellableItem } from './sellable-items.ts';

/**
 * Also refuses NaN, infinity, fractions and numbers too large to be exact. Zero is accepted.
 */
export function isWholePaise(n: number): boolean {
  return Number.isSafeInteger(n) && n >= 0;
}

function channelOf(setup: InvoicingSetup, id: string): PatientInvoiceChannel {
  // A hidden channel is treated like one that does not exist.
  const channel = setup.patientInvoiceChannels.find(row => row.id === id && !row.hidden);
  if (!channel) throw new DomainError('PATIENT_INVOICE_CHANNEL_NOT_FOUND', 'Choose a channel.');
  return channel;
}

function clientOf(setup: InvoicingSetup, id: string | null, channel: PatientInvoiceChannel): Client | null {
  if (id === null) return null;
  // The client must belong to the chosen channel, so changing the channel of a draft can make its
  // client invalid.
  const client = setup.clients.find(row => row.id === id && row.patientInvoiceChannelId === channel.id && !row.hidden);
  if (!client) throw new DomainError('CLIENT_NOT_FOUND', 'That client is not under this channel.');
  return client;
}

function checkDoctor(setup: InvoicingSetup, id: string | null): void {
  // Compares only the id, so a doctor who is no longer offered is still accepted on a draft.
  if (id !== null && !setup.patientInvoiceDoctors.some(row => row.id === id)) {
    throw new DomainError('PATIENT_INVOICE_DOCTOR_NOT_FOUND', 'That doctor is not in the list.');
  }
}

/** The client who pays the invoice, or null if the patient pays. */
function payingClient(draft: PatientInvoiceDraft, client: Client | null): Client | null {
  // Must come before the next line, which would otherwise turn a missing client into an invoice
  // that the patient pays.
  if (draft.clientPays && !client) throw new DomainError('CLIENT_NEEDS_CLIENT', 'Choose the client who pays this invoice.');
  // An explicit false in the draft wins over the client's default; only an unset value falls back
  // to it.
  if (!client || !(draft.clientPays ?? client.clientPays)) return null;
  // Tests for the presence of a discount, not its size, so even one of 0 is refused.
  if (draft.discount) throw new DomainError('CLIENT_NO_DISCOUNT', 'A client-pays invoice takes no counter discount.');
  if (draft.patientPayments.length) {
    throw new DomainError('CLIENT_NO_PATIENT_PAYMENT', 'The client pays this invoice; nothing is taken at the counter.');
  }
  return client;
}

function checkDiscount(setup: InvoicingSetup, discount: PatientInvoiceDraft['discount']): void {
  if (!discount) return;
  const value = discount.kind === 'percent' ? discount.basisPoints : discount.amountPaise;
  // A percentage is in basis points, so 10,000 is the whole price and 10,001 is refused. An amount
  // has no upper bound here, because the sum of the items is not known yet.
  if (!isWholePaise(value) || (discount.kind === 'percent' && value > 10_000)) {
    throw new DomainError('INVALID_DISCOUNT', 'The discount is not a valid amount or percentage.');
  }
  const { reasonCode } = discount;
  if (reasonCode !== null && !setup.patientInvoiceDiscountReasons.some(reason => reason.code === reasonCode)) {
    throw new DomainError('PATIENT_INVOICE_DISCOUNT_REASON_NOT_FOUND', 'That discount reason is not in the list.');
  }
}

function serviceChargeOf(draft: PatientInvoiceDraft, channel: PatientInvoiceChannel): number {
  // Uses `??` so that a 0 in the draft waives the channel's charge; null takes the channel's
  // charge, or 0 if it has none.
  const charge = draft.serviceChargePaise ?? channel.serviceChargePaise ?? 0;
  if (!isWholePaise(charge)) throw new DomainError('INVALID_AMOUNT', 'The service charge must be a whole number of paise.');
  return charge;
}

function priceItems(
  items: readonly DraftItem[],
  setup: InvoicingSetup,
  catalog: CatalogSnapshot,
  payer: Client | null,
): PricedItem[] {
  const met = new Set<string>();
  const packageTests = (packageId: string) => catalog.packages.find(({ id }) => id === packageId)?.testIds ?? [];
  const contents = new Map(catalog.tests.map(({ id, content }) => [id, content]));
  // Compares two tests by what they measure. An id that is not a test in the catalog gives false.
  const isPartOf = (testId: string, largerId: string) => {
    const [test, larger] = [contents.get(testId), contents.get(largerId)];
    return test !== undefined && larger !== undefined && isMeasuredBy(test, larger);
  };
  return items.map(draftItem => {
    const { kind, itemId, priority, tags } = draftItem;
    // The kind is part of the key because a test and a package may have the same id. The priority
    // is not, so one test as both routine and urgent is a duplicate.
    const key = `${kind} ${itemId}`;
    if (met.has(key)) throw new DomainError('DUPLICATE_ITEM', 'Each test or package is added once per invoice.');
    met.add(key);
    const item = findSellableItem(catalog, kind, itemId);
    if (!item) throw new DomainError('ITEM_NOT_FOUND', 'That test or package is not sold here.');
    // A rate must match the payer, the kind and the id. When the patient pays, both the rate and
    // the percentage below are null and the list price stands.
    const rate = payer && setup.rates.find(row => row.clientId === payer.id && row.itemKind === kind && row.itemId === itemId);
    const pricePaise = itemPrice({
      listPricePaise: item.pricePaise,
      itemRate: rate?.rate ?? null,
      clientPercentOffBp: payer?.percentOffBp ?? null,
    });
    const { shortCode, name, sloMinutes, sampleTypes } = item;
    // Searches the whole draft, so a package further down is found too. That later item may not
    // have been checked yet: if it is not sold, this gives null and the item is refused on its own
    // turn. The result only informs and does not lower the price.
    const including = findIncludingItem(draftItem, items, packageTests, isPartOf);
    const includedIn = (including && findSellableItem(catalog, including.kind, including.itemId)?.shortCode) ?? null;
    return { kind, itemId, shortCode, name, pricePaise, priority, tags, sloMinutes, sampleTypes, includedIn };
  });
}

/** Checks a draft and calculates its prices at the time `at`. Throws at the first error. */
export function priceDraft(
  ctx: Pick<CounterContext, 'discountLimitBp'>,
  draft: PatientInvoiceDraft,
  setup: InvoicingSetup,
  catalog: CatalogSnapshot,
  at: Date,
): PricedDraft {
  const channel = channelOf(setup, draft.patientInvoiceChannelId);
  const client = clientOf(setup, draft.clientId, channel);
  checkDoctor(setup, draft.patientInvoiceDoctorId);
  const payer = payingClient(draft, client);
  const { discount } = draft;
  checkDiscount(setup, discount);
  const serviceChargePaise = serviceChargeOf(draft, channel);

  const items = priceItems(draft.items, setup, catalog, payer);
  const { taxRateBp } = setup;
  const totals = patientInvoiceTotals({
    itemPrices: items.map(item => item.pricePaise),
    discount,
    serviceChargePaise,
    taxRateBp,
  });
  // Needs the gross sum, so it cannot be part of `checkDiscount`. With items worth 12,000, a
  // discount of 12,000 passes and 12,001 is refused.
  if (discount?.kind === 'amount' && discount.amountPaise > totals.grossPaise) {
    throw new DomainError('INVALID_DISCOUNT', 'The discount is more than the invoice.');
  }
  // `clientPays` is taken from the payer found above, since the draft may leave the choice unset.
  return {
    items,
    clientPays: payer !== null,
    serviceChargePaise,
    taxRateBp,
    totals,
    discountStatus: discountStatusOf(discount, totals, ctx.discountLimitBp),
    readyAt: readyAt(
      at.toISOString(),
      items.map(item => item.sloMinutes),
    ),
  };
}

function discountStatusOf(
  discount: PatientInvoiceDraft['discount'],
  totals: PricedDraft['totals'],
  limitBp: number,
): DiscountStatus {
  // Only a missing discount is 'none'; a discount of 0 is 'applied'.
  if (!discount) return 'none';
  // Compares the discount after rounding, so 10 per cent of 12,500, rounded from 1250 to 1300,
  // exceeds a limit of 10 per cent. A pending discount is not refused and is already taken off the
  // totals.
  return withinLimit(totals.discountPaise, totals.grossPaise, limitBp) ? 'applied' : 'pending';
}
