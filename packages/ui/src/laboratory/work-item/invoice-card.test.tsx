/*
 * Renders `InvoiceCard` and `DeskInvoice` to static HTML and checks the texts that they derive
 * from an invoice: who sent the patient, and when the report is due.
 */
import type { WorkInvoiceLine } from '@orvane/application';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { at, invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { DeskInvoice } from './desk-invoice.tsx';
import { InvoiceCard } from './invoice-card.tsx';

/**
 * The promise never settles, so the markup can't depend on a loaded invoice.
 */
const api = { getPatientInvoice: () => new Promise<never>(() => {}) };
const shown = { timeZone: 'Asia/Kolkata', now: new Date(at('12:00')) };
const desk = { api, canCollect: false, collecting: false, onCollect: () => {} };

// A client's name wins over the channel's, and a dash is shown if both are missing.
test.each<[Partial<WorkInvoiceLine>, string]>([
  [{ patientInvoiceChannelName: 'Home collection' }, 'Home collection'],
  [{ patientInvoiceChannelName: 'Hospitals', clientName: 'Kayal Clinic' }, 'Kayal Clinic'],
  [{ patientInvoiceChannelName: null }, '—'],
])('an open invoice with %j says that the patient came from "%s"', (change, sender) => {
  const line = invoiceLine(7, change);
  // The "<" makes sure that the text ends after the sender, so "Kayal Clinic" can't be followed by
  // the channel.
  const referral = expect.stringContaining(`Doctor Self · ${sender}<`);
  expect(renderToStaticMarkup(<InvoiceCard line={line} {...shown} />)).toEqual(referral);
  expect(renderToStaticMarkup(<DeskInvoice line={line} {...shown} {...desk} />)).toEqual(referral);
});

test.each([
  ['is shown', {}, true],
  ['is hidden while a new sample is needed', { rejectReason: 'Clotted' }, false],
])('the time promised for the report %s', (_, change, isShown) => {
  const line = invoiceLine(7, { tests: [lineTest('TSH', 'waiting', change)], readyAt: at('18:00') });
  expect(renderToStaticMarkup(<InvoiceCard line={line} {...shown} />).includes('Due today, 6:00 pm')).toBe(isShown);
});
