/*
 * Records one money event against an invoice that is already stored: a payment, a refund or a
 * cancellation. Each `execute` opens a unit of work, loads the invoice with its earlier events,
 * checks the request against the state they give, then stores one record and queues it as a
 * change. The returned state is that of the invoice with the new record added. All checks come
 * before the first write, so a refused request throws with nothing recorded.
 */
import {
  calendarDate,
  checkCancel,
  checkPatientPayment,
  checkPatientRefund,
  type PatientInvoiceMoneyState,
  requireRefundReason,
} from '@orvane/domain';
import {
  type CancellationRecord,
  type CounterContext,
  type MoneyRecord,
  type PatientRefundRecord,
  storeAndQueueChange,
} from '../store/index.ts';
import type { CounterDeps } from './counter-deps.ts';
import { type HeldPatientInvoice, loadPatientInvoice } from './held-invoice.ts';
import { checkPaymentMode, readSetup } from './held-setup.ts';
import { getMoneyRecordTimeAndDay, moneyRecordBase, storeCheckedPatientPayment } from './money-records.ts';
import { stateOf } from './money-state.ts';

type MoneyDeps = Pick<CounterDeps, 'uow' | 'clock' | 'ids' | 'setup'>;

/**
 * Works out the new state from the events already loaded, without reading the invoice again.
 * `events` must be the list from before the write, or `added` would count twice.
 */
const stateWith = ({ patientInvoice, events }: HeldPatientInvoice, added: MoneyRecord): PatientInvoiceMoneyState =>
  stateOf(patientInvoice, [...events, added]);

export interface PatientPaymentInput {
  patientInvoiceId: string;
  modeCode: string;
  amountPaise: number;
}

export class TakePatientPayment {
  readonly #deps: MoneyDeps;

  constructor(deps: MoneyDeps) {
    this.#deps = deps;
  }

  async execute(
    ctx: CounterContext,
    { patientInvoiceId, modeCode, amountPaise }: PatientPaymentInput,
  ): Promise<{ patientPaymentId: string; state: PatientInvoiceMoneyState }> {
    const { uow, clock, ids } = this.#deps;
    // Awaited before the unit of work, because the callback given to `uow.run` is synchronous and
    // cannot await.
    const setup = await readSetup(this.#deps.setup);
    return uow.run(tx => {
      // Loaded inside the unit of work, so that the check and the write rest on the same state.
      const held = loadPatientInvoice(tx.patientInvoices, ctx, patientInvoiceId);
      checkPaymentMode(setup, modeCode);
      checkPatientPayment(held.state, amountPaise);
      const payment = storeCheckedPatientPayment(tx, { ctx, ids, now: clock.now() }, { patientInvoiceId, amountPaise, modeCode });
      return { patientPaymentId: payment.id, state: stateWith(held, payment) };
    });
  }
}

export interface PatientRefundInput extends PatientPaymentInput {
  reason: string;
}

export class GivePatientRefund {
  readonly #deps: MoneyDeps;

  constructor(deps: MoneyDeps) {
    this.#deps = deps;
  }

  async execute(
    ctx: CounterContext,
    { patientInvoiceId, modeCode, amountPaise, reason }: PatientRefundInput,
  ): Promise<{ patientRefundId: string; state: PatientInvoiceMoneyState }> {
    const { uow, clock, ids } = this.#deps;
    // Comes first, so that a refund without a valid reason is refused before the setup is read or
    // a transaction starts.
    requireRefundReason(reason);
    const setup = await readSetup(this.#deps.setup);
    return uow.run(tx => {
      const held = loadPatientInvoice(tx.patientInvoices, ctx, patientInvoiceId);
      checkPaymentMode(setup, modeCode);
      // The refund limit comes from the caller's context, not from the setup.
      checkPatientRefund(held.state, amountPaise, ctx.refundLimitPaise);
      // The record and the day in its payload both use the result of this one call. A second
      // reading of the clock further down could put them on different days.
      const { making, labBusinessDay } = getMoneyRecordTimeAndDay(tx, { ctx, ids, now: clock.now() }, modeCode);
      const id = ids.next();
      const payload = { patientInvoiceId, amountPaise, modeCode, reason: reason.trim(), labBusinessDay };
      // The queued change and the stored record share `id`. The callback builds the record from
      // what it is given in `read`, so both carry the same content.
      const refund = storeAndQueueChange(tx.changes, making, { type: 'PatientRefundGiven', id, payload }, read => {
        const record: PatientRefundRecord = { ...moneyRecordBase(making, id), type: 'PatientRefundGiven', ...read };
        tx.patientInvoices.addPatientInvoiceEvent(record);
        return record;
      });
      return { patientRefundId: id, state: stateWith(held, refund) };
    });
  }
}

export class CancelPatientInvoice {
  /**
   * Needs no setup, since a cancellation has no payment mode to check.
   */
  readonly #deps: Pick<MoneyDeps, 'uow' | 'clock' | 'ids'>;

  constructor(deps: Pick<MoneyDeps, 'uow' | 'clock' | 'ids'>) {
    this.#deps = deps;
  }

  execute(
    ctx: CounterContext,
    { patientInvoiceId, reason }: { patientInvoiceId: string; reason: string },
  ): Promise<{ cancellationId: string; state: PatientInvoiceMoneyState }> {
    const { uow, clock, ids } = this.#deps;
    return uow.run(tx => {
      const held = loadPatientInvoice(tx.patientInvoices, ctx, patientInvoiceId);
      checkCancel(held.state, reason);
      const making = { ctx, ids, now: clock.now() };
      const id = ids.next();
      // The day is taken in the lab's time zone: 18:40 UTC on 10 March is already 11 March at
      // +05:30.
      const labBusinessDay = calendarDate(making.now, ctx.timeZone);
      const payload = { patientInvoiceId, reason: reason.trim(), labBusinessDay };
      const cancellation = storeAndQueueChange(tx.changes, making, { type: 'PatientInvoiceCancelled', id, payload }, read => {
        const record: CancellationRecord = { ...moneyRecordBase(making, id), type: 'PatientInvoiceCancelled', ...read };
        tx.patientInvoices.addPatientInvoiceEvent(record);
        return record;
      });
      return { cancellationId: id, state: stateWith(held, cancellation) };
    });
  }
}
