/*
 * Tests `createBridge` with a fake `send`, so no back end is needed. A call on the bridge turns
 * its arguments into a payload and passes it to `send` with a channel name, and the tests compare
 * both with the expected values. They also follow the response back: data is returned, and a
 * refusal becomes an error. Each test creates its own bridge and shares only constants with the
 * others, so their order doesn't matter.
 */
import type { Bridge } from '@orvane/requests';
import { expect, it, vi } from 'vitest';
import { createBridge } from './bridge.ts';

const id = '0192f3a1-0000-7000-8000-000000000001';
/**
 * The type `never` fits any parameter, so the object needs only the field that the tests compare.
 */
const source = { sourceId: id } as never;

it('returns the data of the back end’s response', async () => {
  const send = vi.fn(async () => ({ ok: true, data: { status: 'database-too-new' } }) as const);
  await expect(createBridge(send).startup()).resolves.toEqual({ status: 'database-too-new' });
  expect(send).toHaveBeenCalledExactlyOnceWith('computers:startup', undefined);
});

it('throws an error with only the code when the back end refuses a request', async () => {
  const refused = createBridge(async () => ({ ok: false, code: 'NOT_READY' })).startup();
  // The pattern is anchored at both ends, because a plain string would also match a longer message
  // that merely contains the code.
  await expect(refused).rejects.toThrow(/^NOT_READY$/);
});

// Each row holds the end of the test's name, the call, the expected channel and the expected
// payload.
it.each<[string, (api: Bridge) => Promise<unknown>, string, unknown]>([
  [
    'an empty object if there are no values',
    api => api.createLabComputerActivationCode(),
    'computers:createLabComputerActivationCode',
    {},
  ],
  ['no day for the list of today’s invoices', api => api.workInvoiceList(), 'laboratory:workInvoiceList', {}],
  ['no day for the list of today’s tests by source', api => api.sourceDay(), 'laboratory:sourceDay', {}],
  ['the first page', api => api.patientRecord(id), 'laboratory:patientRecord', { patientId: id, offset: 0 }],
  [
    'no `handOver` field by default',
    api => api.printReport(id, [id], null),
    'laboratory:printReport',
    { patientInvoiceId: id, labTestIds: [id], goAheadReason: null },
  ],
  [
    '`handOver: false` for a copy that the patient doesn’t get',
    api => api.printReport(id, [id], null, false),
    'laboratory:printReport',
    { patientInvoiceId: id, labTestIds: [id], goAheadReason: null, handOver: false },
  ],
  [
    'the default source of a new test',
    api => api.saveCatalogTest(null, {} as never, 100, source),
    'catalog:saveCatalogTest',
    { id: null, content: {}, pricePaise: 100, defaultSource: source },
  ],
  [
    'no default source of a saved test',
    api => api.saveCatalogTest(id, {} as never, 100, source),
    'catalog:saveCatalogTest',
    { id, content: {}, pricePaise: 100 },
  ],
  [
    'only the id of a confirmed message',
    api => api.confirmSent({ confirmId: id, phone: '919876543210' } as { confirmId: string }),
    'laboratory:confirmSent',
    { confirmId: id },
  ],
  [
    'an id with a range of days',
    api => api.vendorTab(id, { from: 'a', to: 'b' }),
    'finance:vendorTab',
    { id, from: 'a', to: 'b' },
  ],
])('sends %s', async (_, call, channel, payload) => {
  // The response has no data, since these tests look only at what is sent.
  const send = vi.fn(async () => ({ ok: true }) as const);
  await call(createBridge(send));
  expect(send).toHaveBeenCalledExactlyOnceWith(channel, payload);
});
