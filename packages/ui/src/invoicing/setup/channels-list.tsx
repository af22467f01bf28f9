/*
 * Lets the user edit channels in an inline list, each with a name, an optional service charge and
 * a visibility. A row becomes a draft whose charge is text in rupees, the check refuses text that
 * can't be parsed, and saving converts the text back to paise. A charge of null means none, and is
 * an empty text in the draft. The rows and callbacks come from the caller and are passed on to the
 * inline list.
 */
import type { PatientInvoiceChannel } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import type { TableColumn } from '@orvane/ui-kit';
import { CellText } from '../../records/cells.tsx';
import { InlineList } from '../../records/inline-list.tsx';
import { formatRupees, parseRupees, rupeesInput } from '../../words/money-text.ts';
import { type ListSettings, nameColumn, nameField, needName, visibilityColumn, visibilityField } from './setup-columns.tsx';
import { SETUP_PROBLEMS } from './setup-problems.ts';

/**
 * The key `charge` is also used for the edit field in `fields`, so change both together.
 */
const COLUMNS: readonly TableColumn<PatientInvoiceChannel>[] = [
  nameColumn('Channel'),
  {
    key: 'charge',
    header: 'Service charge',
    align: 'end',
    width: '10rem',
    hint: 'An extra charge added to every invoice on this channel, for example for home collection. Staff can change it on each invoice.',
    // Compares with null, so a stored charge of 0 is shown as an amount and not as "None".
    cell: ({ serviceChargePaise: paise }) => (paise === null ? <span className="text-muted">None</span> : formatRupees(paise)),
    // Sorts by the number of paise. As text, "10000" would come before "5000".
    sortValue: ({ serviceChargePaise }) => serviceChargePaise,
  },
  visibilityColumn,
];

/** Converts a typed service charge from rupees to paise. Returns null for an empty text, and undefined for an invalid one. */
const chargeOf = (text: string) => (text.trim() === '' ? null : (parseRupees(text) ?? undefined));

/**
 * `api` is taken out of the props before the rest goes to the inline list, since only `save` needs
 * it.
 */
type ChannelsListProps = ListSettings<PatientInvoiceChannel> & { api: Pick<Bridge, 'savePatientInvoiceChannel'> };

/** The list of channels. A channel tells where an invoice comes from, such as "Walk-in" or "Home collection". */
export const ChannelsList = ({ api, ...list }: ChannelsListProps) => (
  <InlineList
    {...list}
    label="Channels"
    rowKey={({ id }) => id}
    columns={COLUMNS}
    addLabel="Add channel"
    newLabel="New channel"
    empty="No channels yet."
    problems={SETUP_PROBLEMS}
    blank={{ name: '', charge: '', hidden: false }}
    fromRow={({ name, serviceChargePaise, hidden }) => ({
      name,
      charge: serviceChargePaise === null ? '' : rupeesInput(serviceChargePaise),
      hidden,
    })}
    fields={(draft, set) => ({
      name: nameField(draft.name, set),
      charge: (
        <CellText
          label="Service charge (₹, optional)"
          value={draft.charge}
          inputMode="decimal"
          placeholder="None"
          className="text-end"
          onChange={event => set({ charge: event.target.value })}
        />
      ),
      offered: visibilityField(draft.hidden, set),
    })}
    check={draft =>
      needName(draft) ??
      (chargeOf(draft.charge) === undefined ? 'Enter the service charge in rupees, such as 50, or leave it empty.' : null)
    }
    save={({ name, charge, hidden }, row, newId) =>
      api.savePatientInvoiceChannel({
        id: row?.id ?? newId,
        name: name.trim(),
        serviceChargePaise: chargeOf(charge) ?? null,
        hidden,
      })
    }
  />
);
