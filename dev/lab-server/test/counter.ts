// Opens the demo lab's server and a front-desk computer. The test sets the time for both.
import type { PatientInvoiceDraft } from '@orvane/application';
import { aPatient } from '../../../packages/application/test/a-patient.ts';
import { openTestStore } from '../../../src/core/db/testing.ts';
import { composeComputer, enrol } from '../../../src/core/sync/test/enrol.ts';
import { demoId, demoSetup } from '../src/demo/index.ts';
import { type LabServer, startLabServer } from '../src/index.ts';
import { type Administrator, openDesk } from './administrator.ts';
import { draftOf } from './draft.ts';

export type DemoCounter = Awaited<ReturnType<typeof openCounter>>;

/** Opens the server with one front-desk computer, and logs Anjali in, who has every permission. */
export async function openCounter(now: string) {
  let time = new Date(now);
  const clock = { now: () => time };
  const server = await startLabServer({ file: null, setup: demoSetup, clock: clock.now });
  const counter = await addCounter(server, 'A', clock);
  const desk = await openDesk(server);
  const anjali: Administrator = await desk.as('anjali');
  return {
    ...counter,
    server,
    desk,
    anjali,
    /** Sets the clock of the server and of the front-desk computer. */
    at(instant: string) {
      time = new Date(instant);
    },
    async close() {
      await counter.close();
      await server.close();
    },
  };
}

/** Adds another front-desk computer to the lab. Its changes reach the server with its next sync. */
export async function addCounter(server: LabServer, invoiceCode: string, clock: { now: () => Date }) {
  const identity = await enrol(server, `Counter ${invoiceCode}`, invoiceCode);
  const store = openTestStore();
  const core = composeComputer(store, identity, server.url, { clock });
  await core.sync.runOnce();

  return {
    core,
    store,
    labComputerId: identity.labComputerId,
    /** The context of a request that the user `username` makes at the front desk. */
    as: (username: string) => core.as(demoId('staff', username)),

    async register(name = 'Ravi'): Promise<string> {
      return (await core.registerPatient.execute(await core.as(demoId('staff', 'meera')), aPatient({ name }))).patientId;
    },

    /** Creates an invoice with the given payments, and returns the invoice's id. */
    async place(
      patientId: string,
      shortCodes: string[],
      paid: PatientInvoiceDraft['patientPayments'] = [],
      fields: Partial<PatientInvoiceDraft> = {},
      username = 'meera',
    ): Promise<string> {
      const draft = draftOf(patientId, shortCodes, { patientPayments: paid, ...fields });
      const placed = await core.invoicing.place(await core.as(demoId('staff', username)), draft);
      return placed.patientInvoiceId;
    },

    sync: () => core.sync.runOnce(),

    async close() {
      await core.close();
      store.close();
    },
  };
}
