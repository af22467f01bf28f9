/*
 * Draws the order part of a new invoice and keeps no state of its own. The current values come
 * from `form` and `setup`, and each edit goes back to the parent as a function that turns one form
 * into the next. Channel, client and payer edits use the helpers of `counter-form.ts`, while
 * doctor and tags are set directly. The chosen channel narrows the list of clients, and a chosen
 * client brings up the choice of who pays.
 */
import type { InvoicingSetup } from '@orvane/contracts';
import { CheckboxGroup, ChoiceGroup, SelectField } from '@orvane/ui-kit';
import { SuggestField } from '../../look/suggest-field.tsx';
import {
  type CounterForm,
  changeChannel,
  changeClient,
  channelOf,
  clientOf,
  isShown,
  payingClient,
  switchPayerAndClearPayments,
} from './counter-form.ts';
import { WHO_PAYS_KEY } from './counter-keys.ts';

type OrderFieldsProps = {
  setup: InvoicingSetup;
  form: CounterForm;
  /**
   * Takes an update function, not a finished form. `NewInvoiceForm` applies it to its latest form,
   * so an edit made before the next render isn't overwritten with old values.
   */
  onChange: (update: (form: CounterForm) => CounterForm) => void;
};

/**
 * The handler of this choice ignores the picked value and just switches the payer. That works for
 * two entries only; a third would need a handler that reads the value.
 */
const PAYERS = [
  { value: 'client', label: 'Client pays' },
  { value: 'patient', label: 'Patient pays' },
] as const;

/** The fields for the invoice channel (how the patient came to the lab), the client, who pays, the doctor and the tags. */
export function OrderFields({ setup, form, onChange }: OrderFieldsProps) {
  const channelId = channelOf(form, setup);
  const clients = setup.clients.filter(client => isShown(client) && client.patientInvoiceChannelId === channelId);
  const tags = setup.tags.filter(isShown);
  // Stays true when the patient pays although a client is chosen, so the choice remains visible
  // and can be switched back. `payingClient` tells which of the two pays.
  const hasClient = clientOf(form, setup) !== null;
  return (
    <div role="group" aria-label="Order" className="grid grid-cols-2 gap-2 @4xl:grid-cols-3">
      <SelectField
        label="Channel"
        labelStyle="inline"
        value={channelId}
        options={setup.patientInvoiceChannels.filter(isShown).map(optionOf)}
        onChange={channelId => onChange(form => changeChannel(form, channelId))}
        className={hasClient ? 'col-span-full @4xl:col-span-1' : ''}
      />
      <SelectField
        label="Client"
        labelStyle="inline"
        value={form.clientId}
        options={[{ value: '', label: clients.length > 0 ? 'None' : 'None here' }, ...clients.map(optionOf)]}
        onChange={clientId => onChange(form => changeClient(form, clientId))}
        // Clients, such as hospitals, often have long names. So this field gets two columns.
        className={hasClient ? 'col-span-2' : ''}
      />
      {hasClient && (
        <div className="col-span-2">
          <ChoiceGroup
            legend={`Who pays (${WHO_PAYS_KEY})`}
            labelStyle="inline"
            value={payingClient(form, setup) ? 'client' : 'patient'}
            options={PAYERS}
            onChange={() => onChange(form => switchPayerAndClearPayments(form, setup))}
          />
        </div>
      )}
      <SuggestField
        label="Doctor"
        labelStyle="inline"
        placeholder="Self"
        maxLength={100}
        suggestions={setup.patientInvoiceDoctors.filter(isShown).map(({ name }) => name)}
        value={form.doctor}
        onChange={doctor => onChange(form => ({ ...form, doctor }))}
        className="col-span-2 @4xl:col-span-1"
      />
      {tags.length > 0 && (
        <div className="col-span-full">
          <CheckboxGroup
            legend="Tags"
            labelStyle="inline"
            options={tags.map(optionOf)}
            selected={form.tags}
            onChange={tags => onChange(form => ({ ...form, tags }))}
          />
        </div>
      )}
    </div>
  );
}

const optionOf = ({ id, name }: { id: string; name: string }) => ({ value: id, label: name });
