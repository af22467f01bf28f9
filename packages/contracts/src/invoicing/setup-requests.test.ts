import { expect, it } from 'vitest';
import { savePaymentModeRequestSchema, saveTagRequestSchema, setInvoiceCodeRequestSchema } from './setup-requests.ts';

it('shows a saved row unless the request hides it', () => {
  expect(saveTagRequestSchema.parse({ name: ' VIP ' })).toStrictEqual({ name: 'VIP', hidden: false });
});

it('takes a setting code of up to 50 units exactly as it is written', () => {
  expect(savePaymentModeRequestSchema.parse({ code: ' cash', name: 'Cash' }).code).toBe(' cash');
  expect(savePaymentModeRequestSchema.safeParse({ code: 'x'.repeat(51), name: 'Cash' }).success).toBe(false);
});

it.each(['a counter', '', null])('leaves the form of the invoice code %j to where invoices are numbered', code => {
  expect(setInvoiceCodeRequestSchema.parse({ code })).toStrictEqual({ code });
});
