// Records clients' payments and opening balances. A request that is sent again with the same id is recorded only once.
import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import type {
  ClientBalance,
  ClientOpeningBalanceRequest,
  ClientOpeningBalanceVoidRequest,
  ClientPaymentRequest,
} from '@orvane/contracts';
import { booksOf } from '../books/lab-books.ts';
import type { ServerPayloads } from '../books/records.ts';
import type { Lab, ServerEntry } from '../lab.ts';
import { conflict, known, notFound } from '../refusal.ts';
import type { Ask } from '../routes.ts';
import { clientBalances } from './accounts.ts';

/**
 * The record functions call this after `change`, so that the books are read again and the answer
 * includes the new record.
 */
function balanceOf(lab: Lab, clientId: string): ClientBalance {
  const balance = clientBalances(booksOf(lab)).find(one => one.clientId === clientId);
  if (!balance) throw notFound();
  return balance;
}

/**
 * The type parameter ties the payload to the entry type, so a payload of another type doesn't
 * compile.
 */
const written = <Type extends keyof ServerPayloads>(
  type: Type,
  aggregateType: string,
  aggregateId: string,
  payload: ServerPayloads[Type],
): ServerEntry => ({ type, aggregateType, aggregateId, payload });

/** Whether the same record was already saved. Throws if a different record has the same id. */
function isRepeated(lab: Lab, sent: { id: string }, held: { id: string } | undefined, code: string): boolean {
  // The log is asked first because it knows ids of other kinds of records too. If such an id is
  // sent here, `held` is undefined and the request ends in the conflict below.
  if (!lab.log.holdsRecord(sent.id)) return false;
  // Only the fields that were sent must match, so extra fields on the stored record do no harm. A
  // payment of 120_000 sent again with an amount of 1 is a conflict.
  if (held && isDeepStrictEqual({ ...held, ...sent }, held)) return true;
  throw conflict(code);
}

export function recordPayment({ lab, param, change }: Ask<'clientId'>, sent: ClientPaymentRequest): ClientBalance {
  const { id: clientId } = known(lab.setup.invoicing.clients, param('clientId'));
  // The client is part of the compared record, so the same payment sent for another client is a
  // conflict, not a repeat.
  const payment = { ...sent, clientId };
  const held = booksOf(lab).records.clientPayments.find(({ id }) => id === sent.id);
  // This comes before the check of the payment mode, so a repeated payment still gets its answer
  // after its mode was hidden.
  if (isRepeated(lab, payment, held, 'PATIENT_PAYMENT_ID_TAKEN')) return balanceOf(lab, clientId);
  const mode = lab.setup.invoicing.paymentModes.find(({ code, hidden }) => code === sent.modeCode && !hidden);
  if (!mode) throw conflict('PAYMENT_MODE_NOT_FOUND');
  const { id, ...after } = sent;
  change({ action: 'client-payment.recorded', targetId: clientId, after }, {}, [
    written('ClientPaymentRecorded', 'client-payment', id, payment),
  ]);
  return balanceOf(lab, clientId);
}

export function setOpening({ lab, param, change }: Ask<'clientId'>, sent: ClientOpeningBalanceRequest): ClientBalance {
  const { id: clientId } = known(lab.setup.invoicing.clients, param('clientId'));
  const opening = { ...sent, clientId };
  const held = booksOf(lab).records.clientOpenings.find(({ id }) => id === sent.id);
  if (isRepeated(lab, opening, held, 'OPENING_ID_TAKEN')) return balanceOf(lab, clientId);
  // The id is left out of the audit details because the entry itself carries it.
  const { id, ...after } = sent;
  change({ action: 'client-opening-balance.set', targetId: clientId, after }, {}, [
    written('ClientOpeningBalanceSet', 'client-opening-balance', id, opening),
  ]);
  return balanceOf(lab, clientId);
}

export function voidOpening(
  { lab, param, change }: Ask<'openingId'>,
  { reason }: ClientOpeningBalanceVoidRequest,
): ClientBalance {
  const { records, today } = booksOf(lab);
  const { id: openingId, clientId, amountPaise, asOf } = known(records.clientOpenings, param('openingId'));
  // A void request has no id of its own, so a repeat can't be recognised as one and is refused.
  if (records.openingVoids.has(openingId)) throw conflict('ALREADY_VOIDED');
  // The opening balance isn't deleted. A separate entry with a new id and today's business day
  // voids it.
  change({ action: 'client-opening-balance.voided', targetId: clientId, before: { amountPaise, asOf }, reason }, {}, [
    written('ClientOpeningBalanceVoided', 'client-opening-balance-void', randomUUID(), {
      openingId,
      reason,
      labBusinessDay: today,
    }),
  ]);
  return balanceOf(lab, clientId);
}
