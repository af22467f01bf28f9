/*
 * Renders one invoice in four places that display its amount and compares the rupee amounts found
 * in the markup. The invoice's total differs from its test price, so a place that adds up prices
 * fails.
 */
import type { ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../page/made-up-invoices.ts';
import { visitColumns } from '../laboratory/patient/visit-columns.tsx';
import { InvoiceCard } from '../laboratory/work-item/invoice-card.tsx';
import { Owed } from '../laboratory/work-item/report-status.tsx';
import { deskRow } from './desk-rows.tsx';

const ZONE = 'Asia/Kolkata';
const NOW = new Date(at('12:00'));

test('lists and cards show the total that the patient paid, not the sum of the prices', () => {
  // A test of ₹400 with a service charge of ₹100.
  const line = invoiceLine(7, { tests: [lineTest('HB')], totalPaise: 50_000 });
  const invoice = { isOpen: () => false, onToggle: () => {}, onOpenInvoice: undefined };
  // If no column had the key `total`, the cell would render as empty markup and the comparison
  // would fail.
  const visitTotal = visitColumns(invoice, ZONE).find(({ key }) => key === 'total');
  const places: Record<string, ReactNode> = {
    'the list of a day': deskRow(line, NOW, ZONE).aside,
    'a patient’s visits': visitTotal?.cell(line),
    'the card of an open invoice': <InvoiceCard line={line} timeZone={ZONE} now={NOW} />,
    'the payment beside a report': <Owed line={line} onTakePayment={undefined} />,
  };
  // The `g` flag collects every amount, so a place that also displays ₹400 fails, as does one
  // without an amount, where `match` returns null.
  const amounts = Object.entries(places).map(([place, shown]) => [place, renderToStaticMarkup(shown).match(/₹[\d,.]+/g)]);
  expect(Object.fromEntries(amounts)).toEqual(Object.fromEntries(Object.keys(places).map(place => [place, ['₹500']])));
});
