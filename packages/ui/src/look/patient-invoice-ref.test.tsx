/*
 * Renders invoice references to static HTML and compares their visible words and tooltip with what
 * a row should give. It also checks when `invoiceLink` makes a link, using a plain array to record
 * the target that the link opens.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { invoiceLink, numbered, PatientInvoiceRef } from './patient-invoice-ref.tsx';

const NUMBER = 'R1-081126-1432-007';
const INVOICE = { id: 'i', number: NUMBER };

/**
 * Only the tags are removed, so the words for screen readers stay in the text: a short number is
 * followed by the full one.
 */
const textOf = (element: React.ReactNode) => {
  const markup = renderToStaticMarkup(element);
  return { text: markup.replaceAll(/<[^>]*>/g, ''), title: /title="([^"]*)"/.exec(markup)?.[1] };
};

test('an invoice is shown by its short day number with the full number as a tooltip, and an old number is shown in full', () => {
  expect(textOf(<PatientInvoiceRef number={NUMBER} />)).toEqual({ text: `R1-007 ${NUMBER}`, title: NUMBER });
  expect(textOf(<PatientInvoiceRef number="OLD-17" />)).toEqual({ text: 'OLD-17', title: undefined });
  expect(textOf(numbered(NUMBER, undefined, 'CBC LFT'))).toEqual({
    text: `R1-007 ${NUMBER} · CBC LFT`,
    title: `${NUMBER} · CBC LFT`,
  });
});

test('an invoice number is a link only for users who may open invoices', () => {
  const opened: unknown[] = [];
  const openTarget = (target: unknown) => opened.push(target);
  expect([invoiceLink(undefined, INVOICE), invoiceLink({ openTarget, canOpenTarget: () => false }, INVOICE)]).toEqual([
    undefined,
    undefined,
  ]);
  // Without `canOpenTarget` the link is still made, because `invoiceLink` refuses only when the
  // answer is `false`.
  const open = invoiceLink({ openTarget }, INVOICE);
  expect(textOf(<PatientInvoiceRef number={NUMBER} open={open} />).title).toBe(`Open invoice ${NUMBER} (${NUMBER})`);
  open?.onOpen();
  expect(opened).toEqual([{ kind: 'patient-invoice', ...INVOICE }]);
});
