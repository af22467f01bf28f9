import { expect, test } from 'vitest';
import { demoSetup } from '../lab-server/src/demo/index.ts';
import { startLabServer } from '../lab-server/src/index.ts';
import { fillPastDays } from './past-days.ts';
import { VISITS } from './people.ts';

test('the demo lab has lived through its last days, and the server took all of it', async () => {
  const server = await startLabServer({ file: null, setup: demoSetup });
  try {
    await fillPastDays(server, new Date('2026-11-04T21:00:00+05:30'));
    const types = server.lab.log.entries.map(({ type }) => type);
    const howMany = (wanted: string) => types.filter(type => type === wanted).length;
    expect(howMany('PatientInvoiceIssued')).toBe(VISITS.length);
    expect(howMany('PatientInvoiceHandedOver')).toBe(VISITS.filter(({ fate }) => fate === 'handed over').length);
    expect(howMany('CashDrawerCounted')).toBe(4);
  } finally {
    await server.close();
  }
});
