import type { ClientsSetup, SaveClientRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { ChoiceGroup, Hint, Section, SelectField, TextField } from '@orvane/ui-kit';
import { ContactForm } from '../../records/contact-form.tsx';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { BUSINESS_CONTACT, useContact } from '../../records/use-contact.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { runOneAfterAnother } from '../../saving/run-one-after-another.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { parsePercent } from '../../words/money-text.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { NameAndVisibility } from '../setup/name-and-visibility.tsx';
import type { ListedClient } from './client-list.ts';

const PROBLEMS: RefusalWords = {
  NOT_FOUND: 'That client is no longer there. Someone may have changed it. Refresh to see the latest.',
  FORBIDDEN: 'You don’t have permission to manage clients. Ask an administrator.',
};

const PAYMENT_HINT =
  'Client pays: the invoice is billed to the client, and the patient pays nothing at the counter. Patient pays: the patient pays at the counter as usual. Percent off: a discount on every test and package when the client pays. A test with its own client rate uses that rate instead.';

export const WHO_PAYS = [
  { value: 'patient', label: 'Patient pays' },
  { value: 'client', label: 'Client pays' },
] as const;

type Channels = ClientsSetup['patientInvoiceChannels'];

export type ClientFormProps = {
  api: Pick<Bridge, 'saveClient' | 'getClientsSetup'>;
  /** The saved client, or null for a new one. */
  row: ListedClient | null;
  /** The id for a new client. Saving again with the same id doesn't create a second client. */
  newId?: string;
  patientInvoiceChannels: Channels;
  canChange: boolean;
  /**
   * Called after the client (a hospital or lab that sends patients) was saved. Resolves to true if the client could be reloaded.
   */
  onSaved: () => Promise<boolean>;
  onCancel: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
};

/** Invoice channels are the ways by which patients come to the lab. A hidden one is only offered if the client already has it. */
const channelsFor = (channels: Channels, row: ListedClient | null) =>
  channels.filter(({ id, hidden }) => !hidden || id === row?.patientInvoiceChannelId);

const fieldsOf = (row: ListedClient | null, offered: Channels) => ({
  patientInvoiceChannelId: row ? row.patientInvoiceChannelId : (offered[0]?.id ?? ''),
  name: row?.name ?? '',
  clientPays: row?.clientPays ?? false,
  // An empty text means that no general discount is set, which is not the same as 0 per cent.
  percentOff: row && row.percentOffBp !== null ? String(row.percentOffBp / 100) : '',
  hidden: row?.hidden ?? false,
});

type ClientFields = ReturnType<typeof fieldsOf>;

/** Converts the form to a request, or returns the error that prevents saving. */
export function parseClientForm(values: ClientFields): { problem: string } | { client: Omit<SaveClientRequest, 'id'> } {
  const { patientInvoiceChannelId, clientPays, hidden } = values;
  const name = values.name.trim();
  const isBlank = values.percentOff.trim() === '';
  const percentOffBp = isBlank ? null : parsePercent(values.percentOff);
  if (patientInvoiceChannelId === '') return { problem: 'Add a channel first.' };
  if (name === '') return { problem: 'Enter a name.' };
  if (!isBlank && percentOffBp === null) {
    return { problem: 'Enter the percent off as 0 to 100, such as 10, or leave it empty.' };
  }
  return { client: { patientInvoiceChannelId, name, clientPays, percentOffBp, hidden } };
}

/** The form for a client's details. Use the client's id as its `key`, so that each client gets a new form. */
export function ClientForm(props: ClientFormProps) {
  const { api, row, newId, patientInvoiceChannels, canChange, onSaved, onCancel, onDraft, onFailure } = props;
  const offered = channelsFor(patientInvoiceChannels, row);
  const fields = useRecordForm(fieldsOf(row, offered));
  const { values, changes, set, settle } = fields;
  const contact = useContact(BUSINESS_CONTACT, row);
  const change = useChange(onFailure, PROBLEMS);

  async function save() {
    const made = parseClientForm(values);
    const stop = 'problem' in made ? made.problem : contact.problem;
    if ('problem' in made || stop !== null) return change.setProblem(stop);
    const now = row ? requireRowInFreshList((await api.getClientsSetup()).clients, one => one.id === row.id) : null;
    const read = now ? parseClientForm({ ...fieldsOf(now, offered), ...changes }) : made;
    if ('problem' in read) return change.setProblem(read.problem);
    const id = row?.id ?? newId;
    await api.saveClient({ ...(id !== undefined && { id }), ...read.client, ...contact.saved(now) });
    if (!(await onSaved())) return;
    settle(values);
    contact.settle(contact.values);
  }

  return (
    <ContactForm
      label="Client"
      fields={fields}
      contact={contact}
      change={change}
      isNew={!row}
      canChange={canChange}
      save={() => (row ? runOneAfterAnother(row.id, save) : save())}
      onCancel={onCancel}
      onDraft={onDraft}
    >
      <Section title="Client">
        <div className="grid gap-3 sm:grid-cols-2">
          <SelectField
            label="Channel"
            value={values.patientInvoiceChannelId}
            options={offered.map(({ id, name }) => ({ value: id, label: name }))}
            onChange={patientInvoiceChannelId => set({ patientInvoiceChannelId })}
          />
          <NameAndVisibility values={values} isNew={!row} onChange={set} />
        </div>
      </Section>
      <Section title="Payment" hint={<Hint label="Payment">{PAYMENT_HINT}</Hint>}>
        <div className="grid gap-3 sm:grid-cols-2">
          <ChoiceGroup
            legend="Default payer"
            value={values.clientPays ? 'client' : 'patient'}
            options={WHO_PAYS}
            onChange={payer => set({ clientPays: payer === 'client' })}
          />
          <TextField
            label="Percent off (%, optional)"
            value={values.percentOff}
            inputMode="decimal"
            onChange={event => set({ percentOff: event.target.value })}
          />
        </div>
      </Section>
    </ContactForm>
  );
}
