// The input for a new invoice, and how a change of one field affects the others.
import type { PatientInvoiceDraft } from '@orvane/application';
import type { InvoicingSetup } from '@orvane/contracts';
import { isOneOfNames } from '@orvane/domain';
import type { PickedPatient } from '../../menu/shell-link.ts';
import { parseRupees } from '../../words/money-text.ts';
import { NO_CHANNEL } from '../invoicing-problems.ts';
import type { CounterLine } from './counter-lines.ts';
import { type DiscountDraft, NO_DISCOUNT, readDiscount } from './discount.ts';
import type { PaymentLine } from './payment-lines.ts';

export interface CounterForm {
  patient: PickedPatient | null;
  /** Whether a patient has been chosen, even if the patient was removed again. */
  hadPatient: boolean;
  /** The id of the invoice channel (how the patient came to the lab). Null means the lab's usual channel. */
  channelId: string | null;
  /** The id of the client, or an empty text if there is none. */
  clientId: string;
  /** Whether the client pays. If null, the setting saved for that client applies. */
  clientPays: boolean | null;
  doctor: string;
  /** The ids of the chosen tags, in the order in which they were chosen. */
  tags: readonly string[];
  lines: readonly CounterLine[];
  /** The typed service charge. An empty text means the usual charge of the invoice channel. */
  serviceCharge: string;
  discount: DiscountDraft;
  /** Null until the user changes the payment. While it is null, one payment in the usual payment mode covers the whole total. */
  payments: readonly PaymentLine[] | null;
}

export const isShown = ({ hidden }: { hidden: boolean }): boolean => !hidden;

/** The id of the invoice channel that new invoices start with, or an empty text if all channels are hidden. */
export function defaultPatientInvoiceChannel({ patientInvoiceChannels }: InvoicingSetup): string {
  const shown = patientInvoiceChannels.filter(isShown);
  const walkIn = shown.find(({ builtIn, name }) => builtIn && name.toLowerCase() === 'walk-in');
  return (walkIn ?? shown[0])?.id ?? '';
}

export const channelOf = ({ channelId }: CounterForm, setup: InvoicingSetup): string =>
  channelId ?? defaultPatientInvoiceChannel(setup);

export const newForm = (patient: PickedPatient | null): CounterForm => ({
  patient,
  hadPatient: patient !== null,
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

/**
 * Once neither patient nor tests are left, the form is probably used for the next patient, so everything that was entered for the
 * previous one is emptied. If no patient had been chosen yet, a typed discount stays.
 */
export function emptyOnceUnused(form: CounterForm): CounterForm {
  const hadPatient = form.hadPatient || form.patient !== null;
  const isUnused = form.patient === null && form.lines.length === 0;
  return isUnused && hadPatient ? newForm(null) : { ...form, hadPatient };
}

/** Changes the client who sent the patient. Also discards the typed payments, so that one payment covers the total again. */
export const changeClient = (form: CounterForm, clientId: string): CounterForm => ({
  ...form,
  clientId,
  clientPays: null,
  payments: null,
});

/**
 * The channel says how the patient came to the lab. The client and the service charge depend on the channel, so they are reset.
 * The payments don't, so they stay.
 */
export const changeChannel = (form: CounterForm, channelId: string): CounterForm => ({
  ...form,
  channelId,
  clientId: '',
  clientPays: null,
  serviceCharge: '',
});

export const switchPayerAndClearPayments = (form: CounterForm, setup: InvoicingSetup): CounterForm => ({
  ...form,
  clientPays: payingClient(form, setup) === null,
  payments: null,
});

export const clientOf = ({ clientId }: CounterForm, { clients }: InvoicingSetup) =>
  clients.find(({ id }) => id === clientId) ?? null;

/** The client who pays the invoice, or null if the patient pays. */
export function payingClient(form: CounterForm, setup: InvoicingSetup) {
  const client = clientOf(form, setup);
  return client && (form.clientPays ?? client.clientPays) ? client : null;
}

/** A placeholder for the patient's id before a patient is chosen. Prices don't depend on the patient. */
export const NOBODY = '00000000-0000-4000-8000-000000000000';

export const UNREADABLE_CHARGE = 'Enter the service charge in rupees, such as 100.';

export type BuiltDraft = { problem: string } | { problem: null; draft: PatientInvoiceDraft };

/**
 * Converts the form to a draft for pricing or saving, without payments. Returns an error message instead if a field is invalid.
 */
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
  const listed = setup.patientInvoiceDoctors.filter(isShown).find(({ name }) => isOneOfNames(doctor, [name]));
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
