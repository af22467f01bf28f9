import { expect, it } from 'vitest';
import { savePaymentModeRequestSchema, saveTagRequestSchema, setInvoiceCodeRequestSchema } from './setup-requests.ts';

it('a saved row is visible unless the request hides it', () => {
  expect(saveTagRequestSchema.parse({ name: ' VIP ' })).toStrictEqual({ name: 'VIP', hidden: false });
});

it('a code of up to 50 units is accepted unchanged', () => {
  expect(savePaymentModeRequestSchema.parse({ code: ' cash', name: 'Cash' }).code).toBe(' cash');
  expect(savePaymentModeRequestSchema.safeParse({ code: 'x'.repeat(51), name: 'Cash' }).success).toBe(false);
});

it.each(['a counter', '', null])('the format of the invoice code %j is not checked here', code => {
  expect(setInvoiceCodeRequestSchema.parse({ code })).toStrictEqual({ code });
});
