// Adds typical mistakes to the demo lab, such as a payment recorded twice. Each mistake raises a flag, a warning that users must
// settle.
import { calendarDate } from '@orvane/domain';
import { demoId } from '../lab-server/src/demo/index.ts';
import type { LabServer } from '../lab-server/src/index.ts';
import type { Administrator } from '../lab-server/test/administrator.ts';
import { type Writer, writeRecord } from '../lab-server/test/write-record.ts';
import type { FrontDesk } from './front-desk.ts';
import { morningOf, TIME_ZONE, todaysTimes, workingDaysBefore } from './past-days.ts';
import { MINUTE, type Step, step } from './past-time.ts';

export function mishapSteps(server: LabServer, desk: FrontDesk, anjali: Administrator, now: Date): Step[] {
  const [lastWorkingDay = ''] = workingDaysBefore(now);
  const at = (hour: number, work: () => Promise<unknown>) => step(morningOf(lastWorkingDay) + hour * 60 * MINUTE, work);
  const { begin, minuteMs } = todaysTimes(now);
  const { lab } = server;
  const atBench = (username: string): Writer => {
    const bench = lab.setup.computers.find(({ name }) => name === 'Bench');
    return { labComputerId: bench?.id ?? '', staffId: demoId('staff', username) };
  };

  /**
   * Records and voids two entries. The returned function voids them again from another computer, which doesn't know yet that they
   * are voided.
   */
  async function typeTwice(): Promise<() => void> {
    const suresh = await desk.as('suresh');
    const twice = { labBusinessDay: lastWorkingDay, amountPaise: 90_000, note: 'Typed twice' };
    const fare = { ...twice, kind: 'expense', categoryId: demoId('expense', 'travel'), payee: 'Auto fare' } as const;
    const entry = await desk.finance.recordEntry(suresh, { ...fare, modeCode: 'cash', drawer: false, vendorId: null });
    const charge = await desk.finance.recordVendorInvoice(suresh, { ...twice, vendorId: demoId('vendor', 'Malabar Reagents') });
    const taken = { reason: 'It was there already', labBusinessDay: lastWorkingDay };
    await desk.finance.voidEntry(suresh, { ...taken, target: 'voucher-entry', targetId: entry.id });
    await desk.finance.voidEntry(suresh, { ...taken, target: 'vendor-entry', targetId: charge.id });
    return () => {
      writeRecord(lab, atBench('suresh'), 'VoucherEntryVoided', { ...taken, voucherEntryId: entry.id });
      writeRecord(lab, atBench('suresh'), 'VendorEntryVoided', { ...taken, vendorEntryId: charge.id });
    };
  }

  /**
   * Records a sample collection and a payment again, from another computer that doesn't have the first records yet. Each
   * duplicate raises a flag (a warning about a record).
   */
  async function workTwice(name: string): Promise<void> {
    const invoices = await desk.invoicing.list(await desk.as('meera'), { limit: 20 });
    const patientInvoiceId = invoices.find(({ patientName }) => patientName === name)?.patientInvoice.id ?? '';
    const [first] = (await desk.reportOf(patientInvoiceId)).tests;
    const jomon = atBench('jomon');
    const labBusinessDay = calendarDate(lab.now(), TIME_ZONE);
    writeRecord(lab, jomon, 'LabTestSampleCollected', {
      type: 'LabTestSampleCollected',
      labTestId: first?.test.id ?? '',
      labBusinessDay,
      after: null,
      collectedBy: jomon.staffId,
      collectedAt: lab.now(),
    });
    const paid = { patientInvoiceId, amountPaise: 35_000, modeCode: 'upi', labBusinessDay };
    writeRecord(lab, atBench('meera'), 'PatientPaymentTaken', paid);
  }

  return [
    at(6, async () => {
      const voidAgain = await typeTwice();
      await desk.sync.runOnce();
      voidAgain();
    }),
    // By now, Dinu's sample is collected.
    step(begin + 200 * minuteMs, async () => {
      await desk.sync.runOnce();
      await workTwice('Dinu Chennithala');
    }),
    // Divya is deactivated before her last invoice reaches the server.
    at(10, async () => {
      const divya = (await anjali.listStaff()).find(({ username }) => username === 'divya');
      await anjali.deactivateStaff(divya?.id ?? '', 'Left the lab');
    }),
  ];
}
