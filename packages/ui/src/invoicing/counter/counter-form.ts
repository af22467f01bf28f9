// All that is typed on an invoice being made, and what each choice does to the others.
import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { isNamed } from '@orvane/domain';
import type { PickedPatient } from '../../frame/shell-link.ts';
import { parseRupees } from '../../words/money-text.ts';
import { NO_CHANNEL } from '../invoicing-problems.ts';
import type { CounterLine } from './counter-lines.ts';
import { type DiscountDraft, NO_DISCOUNT, readDiscount } from './discount.ts';
import type { PaymentLine } from './payment-lines.ts';

export interface CounterForm {
  patient: PickedPatient | null;
  /** Null takes the lab's usual one. */
  channelId: string | null;
  /** Empty without a client. */
  clientId: string;
  /** Null follows the client's own setting. */
  clientPays: boolean | null;
  doctor: string;
  /** The ids of the ticked ones, in the order in which they were ticked. */
  tags: readonly string[];
  lines: readonly CounterLine[];
  /** Blank takes the channel's. */
  serviceCharge: string;
  discount: DiscountDraft;
  /** Null until the person changed how it is paid. */
  payments: readonly PaymentLine[] | null;
}

export const isShown = ({ hidden }: { hidden: boolean }): boolean => !hidden;

/** Empty when the lab shows none. */
export function defaultPatientInvoiceChannel({ patientInvoiceChannels }: InvoicingSetup): string {
  const shown = patientInvoiceChannels.filter(isShown);
  const walkIn = shown.find(({ builtIn, name }) => builtIn && name.toLowerCase() === 'walk-in');
  return (walkIn ?? shown[0])?.id ?? '';
}

export const channelOf = ({ channelId }: CounterForm, setup: InvoicingSetup): string =>
  channelId ?? defaultPatientInvoiceChannel(setup);

export const newForm = (patient: PickedPatient | null): CounterForm => ({
  patient,
  channelId: null,
  clientId: '',
  clientPays: null,
  doctor: '',
  tags: [],
  lines: [],
  serviceCharge: '',
  discount: NO_DISCOUNT,
  payments: null,
});

export const withClient = (form: CounterForm, clientId: string): CounterForm => ({
  ...form,
  clientId,
  clientPays: null,
  payments: null,
});

/** Clients and service charges belong to their channel; what the patient hands over does not. */
export const withChannel = (form: CounterForm, channelId: string): CounterForm => ({
  ...form,
  channelId,
  clientId: '',
  clientPays: null,
  serviceCharge: '',
});

export const withOtherPayer = (form: CounterForm, setup: InvoicingSetup): CounterForm => ({
  ...form,
  clientPays: payingClient(form, setup) === null,
  payments: null,
});

export const clientOf = ({ clientId }: CounterForm, { clients }: InvoicingSetup) =>
  clients.find(({ id }) => id === clientId) ?? null;

/** The client on whose account the invoice goes; null when the patient pays. */
export function payingClient(form: CounterForm, setup: InvoicingSetup) {
  const client = clientOf(form, setup);
  return client && (form.clientPays ?? client.clientPays) ? client : null;
}

/** Stands for a patient who is still to be chosen: prices don't depend on them. */
export const NOBODY = '00000000-0000-4000-8000-000000000000';

export const UNREADABLE_CHARGE = 'Enter the service charge in rupees, such as 100.';

export type BuiltDraft = { problem: string } | { problem: null; draft: PatientInvoiceDraft };

/** What is sent to have the invoice priced or placed, without its payments, or what can't be read of it. */
export function draftOf(form: CounterForm, setup: InvoicingSetup): BuiltDraft {
  const channelId = channelOf(form, setup);
  if (!channelId) return { problem: NO_CHANNEL };
  const paying = payingClient(form, setup);
  const read = readDiscount(paying ? NO_DISCOUNT : form.discount);
  if (read.problem !== null) return read;
  const serviceChargePaise = parseRupees(form.serviceCharge);
  if (form.serviceCharge.trim() && serviceChargePaise === null) {
    return { problem: UNREADABLE_CHARGE };
  }
  const doctor = form.doctor.trim();
  const listed = setup.patientInvoiceDoctors.filter(isShown).find(({ name }) => isNamed(doctor, [name]));
  return {
    problem: null,
    draft: {
      patientId: form.patient?.id ?? NOBODY,
      patientInvoiceChannelId: channelId,
      clientId: form.clientId || null,
      patientInvoiceDoctorId: listed?.id ?? null,
      patientInvoiceDoctorName: listed ? null : doctor || null,
      tags: form.tags.flatMap(id => setup.tags.find(tag => tag.id === id)?.name ?? []),
      items: form.lines.map(({ item: { kind, itemId }, priority }) => ({ kind, itemId, priority, tags: [] })),
      discount: read.discount,
      serviceChargePaise,
      patientPayments: [],
      clientPays: form.clientId ? paying !== null : null,
    },
  };
}
