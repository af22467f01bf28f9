import { expect, test } from 'vitest';
import { computerEvent, eventTypeInfo, eventTypeSchemaVersion, serverOnlyEvent, upcast } from './event-types.ts';
import { EVENT_PAYLOADS } from './payloads.ts';

test('only the names of the table are event types', () => {
  expect(eventTypeInfo('VendorInvoiceReceived')).toEqual(serverOnlyEvent('vendor-entry'));
  for (const type of ['constructor', 'toString', '__proto__', '']) {
    expect(eventTypeInfo(type)).toBeUndefined();
    expect(() => eventTypeSchemaVersion(type)).toThrow(`Unknown event type: ${type}`);
  }
});

test('a lab test record fits only the event type of the same name', () => {
  const claim = { type: 'LabTestClaimed', labTestId: '00000000-0000-0000-0000-000000000001', labBusinessDay: '2026-11-08' };
  expect(EVENT_PAYLOADS.LabTestClaimed.safeParse(claim).success).toBe(true);
  expect(EVENT_PAYLOADS.LabTestSubmitted.safeParse(claim).success).toBe(false);
});

const grown = {
  Grown: {
    ...computerEvent('thing'),
    version: 3,
    upcasters: { 1: (payload: unknown) => [payload, 'to 2'], 2: (payload: unknown) => [payload, 'to 3'] },
  },
};

test.each([
  [1, [['old', 'to 2'], 'to 3'], 3],
  [2, ['old', 'to 3'], 3],
  [3, 'old', 3],
  [4, 'old', 4],
])('a payload of version %i is upgraded one version at a time', (from, payload, version) => {
  expect(upcast('Grown', from, 'old', grown)).toEqual({ payload, version });
});

test('a payload of an unknown type, or without a step to the next version, is refused', () => {
  expect(() => upcast('Grown', 0, 'old', grown)).toThrow(/^NO_UPCASTER$/);
  expect(() => upcast('PatientRegistered', 0, {})).toThrow(/^NO_UPCASTER$/);
  expect(() => upcast('constructor', 1, {})).toThrow(/^NO_UPCASTER$/);
});
