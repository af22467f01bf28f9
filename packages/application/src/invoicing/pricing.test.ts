/*
 * Tests `priceDraft` as a plain calculation, with no store or lab open. The cases start from a
 * shared catalog and setup and change only what they are about, mostly through the `price` helper.
 * They cover the sums, who pays and at which rates, when a discount stays pending, which faults
 * are refused, and when an item is reported as part of another.
 */
import { describe, expect, test } from 'vitest';
import { draftOf } from '../../test/lab.ts';
import { CHANNELS, CHECKUP, CLIENTS, catalog, DOCTOR, id, invoicingSetup, TESTS } from '../../test/small-lab.ts';
import type { DraftItem, PatientInvoiceDraft } from './draft.ts';
import { priceDraft } from './pricing.ts';

/**
 * A fixed time, so that the expected `readyAt` values can be written out exactly.
 */
const AT = new Date('2025-03-10T04:30:00.000Z');

/**
 * Unless a test says otherwise, there is no tax and discounts of up to 10 per cent need no
 * approval. The patient id matches nobody, which is fine because pricing does not look up the
 * patient.
 */
const price = (items: string[], fields: Partial<PatientInvoiceDraft> = {}, { taxRateBp = 0, discountLimitBp = 1000 } = {}) =>
  priceDraft({ discountLimitBp }, draftOf(id(9), items, fields), { ...invoicingSetup, taxRateBp }, catalog, AT);

/**
 * This client pays its invoices by default, so the draft needs no `clientPays`.
 */
const hospital = { patientInvoiceChannelId: CHANNELS.hospitals, clientId: CLIENTS.hospital };
const urine = (priority: DraftItem['priority']): DraftItem => ({ kind: 'test', itemId: TESTS.urine, priority, tags: [] });
const percent = (basisPoints: number) => ({ kind: 'percent', basisPoints, reasonCode: null, note: null }) as const;
const amount = (amountPaise: number) => ({ kind: 'amount', amountPaise, reasonCode: null, note: null }) as const;

describe('a priced draft', () => {
  test('adds up items, discount, service charge and tax, and is ready when its slowest test is', () => {
    const priced = price(
      [TESTS.haemoglobin, TESTS.lipids],
      { serviceChargePaise: 5000, discount: percent(1250) },
      { taxRateBp: 1800 },
    );
    // The discount leaves 65,600. Tax of 18 per cent on that is 11,808, with none on the service
    // charge, and 65,600 + 5000 + 11,808 = 82,408. The discount is over the limit of 10 per cent,
    // so it is pending. The slowest test takes four hours.
    expect(priced).toMatchObject({
      clientPays: false,
      // 12.5 per cent of ₹750 is ₹93.75, a discount of ₹94.
      totals: { grossPaise: 75_000, discountPaise: 9400, taxPaise: 11_808, totalPaise: 82_408 },
      discountStatus: 'pending',
      readyAt: '2025-03-10T08:30:00.000Z',
    });
    expect(priced.items.map(item => [item.shortCode, item.pricePaise, item.sampleTypes])).toEqual([
      ['HB', 15_000, ['EDTA blood']],
      ['LIP', 60_000, ['Serum']],
    ]);
  });

  test('uses the client’s own rates if the client pays, and list prices if the patient pays', () => {
    const items = [TESTS.haemoglobin, TESTS.glucose, TESTS.lipids];
    const prices = (fields: Partial<PatientInvoiceDraft>) => price(items, fields).items.map(item => item.pricePaise);
    // Naming a client is not enough to change the prices: the hospital's rates apply only while it
    // pays. The clinic has no lower rates for these items, so it pays list prices.
    expect(prices(hospital)).toEqual([11_100, 6000, 54_000]);
    expect(prices({ ...hospital, clientPays: false })).toEqual([15_000, 8000, 60_000]);
    expect(prices({ ...hospital, clientId: CLIENTS.clinic, clientPays: true })).toEqual([15_000, 8000, 60_000]);
    // Where the draft makes no choice, the client's own setting decides: yes for the hospital, no
    // for the clinic. A choice in the draft overrides it.
    expect(price(items, hospital).clientPays).toBe(true);
    expect(price(items, { ...hospital, clientId: CLIENTS.clinic }).clientPays).toBe(false);
    expect(price(items, { ...hospital, clientId: CLIENTS.clinic, clientPays: true }).clientPays).toBe(true);
  });

  // A charge of 0 is a choice and must not fall back to the channel's 5000; only null does.
  test.each([
    ['taken from the channel', null, 5000],
    ['of 0 in the draft', 0, 0],
  ])('has the service charge %s', (_, serviceChargePaise, charged) => {
    expect(price([TESTS.urine], { patientInvoiceChannelId: CHANNELS.hospitals, serviceChargePaise }).serviceChargePaise).toBe(
      charged,
    );
  });

  // The limit is inclusive: 1200 of 12,000 is exactly 10 per cent and is applied. Ten per cent of
  // 12,500 is 1250, which rounds up to 1300 and so passes the limit. With a limit of 0, a discount
  // of 0 is applied but one paisa is pending.
  test.each<[string, PatientInvoiceDraft['discount'], string, limitBp?: number, listPricePaise?: number]>([
    ['none', null, 'none'],
    ['of nothing, without a limit', amount(0), 'applied', 0],
    ['of a paisa, without a limit', amount(1), 'pending', 0],
    ['at the limit', amount(1200), 'applied'],
    ['of 10 per cent, which rounds up past the limit', percent(1000), 'pending', 1000, 12_500],
    ['of everything', amount(12_000), 'pending'],
    ['of 100 per cent', percent(10_000), 'pending'],
  ])('has the discount %s', (_, discount, status, discountLimitBp = 1000, listPrice = 12_000) => {
    // Gives all tests the row's list price, so that a row can choose a price at which rounding
    // matters.
    const sold = { ...catalog, tests: catalog.tests.map(row => ({ ...row, pricePaise: listPrice })) };
    const draft = draftOf(id(9), [TESTS.urine], { discount });
    expect(priceDraft({ discountLimitBp }, draft, invoicingSetup, sold, AT).discountStatus).toBe(status);
  });

  // A draft can be priced while it is still being filled in; placing it is what requires an item.
  test('may have no items yet', () => {
    expect(price([])).toMatchObject({ totals: { totalPaise: 0 }, readyAt: null });
  });

  // Most rows have no items, which shows that these checks do not depend on them. A discount of 0
  // still counts as a discount for a client who pays, and it is reported before the payment. The
  // same test with another priority is still a duplicate. The last row needs an item, because
  // 12,001 is only too much compared with the price of 12,000.
  test.each<[string, string[], Partial<PatientInvoiceDraft>]>([
    ['PATIENT_INVOICE_CHANNEL_NOT_FOUND', [], { patientInvoiceChannelId: CHANNELS.hidden }],
    ['CLIENT_NOT_FOUND', [], { clientId: CLIENTS.hospital }],
    ['CLIENT_NOT_FOUND', [], { ...hospital, clientId: CLIENTS.hidden }],
    ['PATIENT_INVOICE_DOCTOR_NOT_FOUND', [], { patientInvoiceDoctorId: id(9) }],
    ['CLIENT_NEEDS_CLIENT', [], { clientPays: true }],
    ['CLIENT_NO_DISCOUNT', [], { ...hospital, discount: amount(0), patientPayments: [{ modeCode: 'cash', amountPaise: 1 }] }],
    ['CLIENT_NO_PATIENT_PAYMENT', [], { ...hospital, patientPayments: [{ modeCode: 'cash', amountPaise: 1 }] }],
    ['INVALID_DISCOUNT', [], { discount: percent(10_001) }],
    ['INVALID_DISCOUNT', [], { discount: amount(0.5) }],
    ['PATIENT_INVOICE_DISCOUNT_REASON_NOT_FOUND', [], { discount: { ...amount(0), reasonCode: 'friend' } }],
    ['INVALID_AMOUNT', [], { serviceChargePaise: -1 }],
    ['DUPLICATE_ITEM', [TESTS.urine, TESTS.urine], {}],
    ['DUPLICATE_ITEM', [], { items: [urine('routine'), urine('urgent')] }],
    ['ITEM_NOT_FOUND', [TESTS.old], {}],
    ['INVALID_DISCOUNT', [TESTS.urine], { discount: amount(12_001) }],
  ])('is refused with %s', (code, items, fields) => {
    expect(() => price(items, fields)).toThrow(expect.objectContaining({ code }));
  });

  test('accepts a doctor and a discount reason that are no longer offered', () => {
    // Both are still in the setup's lists, and being listed is all that pricing asks of them.
    const fields = { patientInvoiceDoctorId: DOCTOR, discount: { ...amount(0), reasonCode: 'staff' } };
    expect(price([CHECKUP], fields).discountStatus).toBe('applied');
  });

  test('sells a package with the samples and turnaround of its tests, but only while the package is active', () => {
    // The turnaround of 120 minutes takes 04:30 to 06:30, and the samples of the package's tests
    // are listed together.
    expect(price([CHECKUP])).toMatchObject({
      items: [{ pricePaise: 20_000, sloMinutes: 120, sampleTypes: ['EDTA blood', 'Fluoride plasma'] }],
      readyAt: '2025-03-10T06:30:00.000Z',
    });
    // Only the packages are made inactive; their tests stay on sale, so the refusal comes from the
    // package itself.
    const packages = catalog.packages.map(sold => ({ ...sold, active: false }));
    expect(() =>
      priceDraft({ discountLimitBp: 0 }, draftOf(id(9), [CHECKUP]), invoicingSetup, { ...catalog, packages }, AT),
    ).toThrow(expect.objectContaining({ code: 'ITEM_NOT_FOUND' }));
  });

  test('says of a test that a package on the invoice already has it, and still charges both', () => {
    const { items, totals } = price([TESTS.haemoglobin, TESTS.urine, CHECKUP]);
    // The package comes last in the draft and is still found for the first item. The note changes
    // no price: all 47,000 is charged.
    expect(items.map(({ includedIn }) => includedIn)).toEqual(['CHK', null, null]);
    expect(totals.totalPaise).toBe(15_000 + 12_000 + 20_000);
  });

  test('says of a test that a larger one on the invoice measures the same value', () => {
    const [haemoglobin] = catalog.tests;
    if (!haemoglobin) throw new Error('Not sold');
    const { content } = haemoglobin;
    // Both tests get the same analyte code, which marks their parameters as the same value. The
    // larger test adds a second parameter, so only the smaller one is reported as included.
    const parameters = content.parameters.map(value => ({ ...value, analyteCode: 'haemoglobin' }));
    const single = { ...haemoglobin, content: { ...content, parameters } };
    const more = [...parameters, ...content.parameters.map(value => ({ ...value, code: 'PLT', name: 'Platelets' }))];
    const count = { ...haemoglobin, id: id(120), content: { ...content, shortCode: 'CBC', parameters: more } };
    const draft = draftOf(id(9), [TESTS.haemoglobin, count.id]);
    const sold = { ...catalog, tests: [single, count] };
    const { items } = priceDraft({ discountLimitBp: 0 }, draft, invoicingSetup, sold, AT);
    expect(items.map(({ includedIn }) => includedIn)).toEqual(['CBC', null]);
  });

  test('treats a test and a package with the same id as two items', () => {
    const [checkup] = catalog.packages;
    // Gives the package the id of the urine test, so that only the kind tells the two items apart.
    const packages = checkup ? [{ ...checkup, id: TESTS.urine }] : [];
    const draft = draftOf(id(9), [TESTS.urine]);
    draft.items.push({ kind: 'package', itemId: TESTS.urine, priority: 'routine', tags: [] });
    const priced = priceDraft({ discountLimitBp: 0 }, draft, invoicingSetup, { ...catalog, packages }, AT);
    expect(priced.items.map(item => item.name)).toEqual(['Urine protein', 'Check-up']);
  });
});
