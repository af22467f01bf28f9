// The lab's clients and their special rates.
import { findSellableItem } from '@orvane/application';
import {
  type Client,
  type ClientRate,
  type ClientsSetup,
  removeRateRequestSchema,
  type SaveClientRequest,
  type SaveRateRequest,
} from '@orvane/contracts';
import { findChangedFields } from '../audit.ts';
import type { Lab } from '../lab.ts';
import { read } from '../reading.ts';
import { known } from '../refusal.ts';
import type { Ask } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import { catalog } from '../snapshots.ts';

/** Returns the part of the billing setup for users who only manage clients, such as hospitals that send patients. */
export function clientsSetup(lab: Lab): ClientsSetup {
  // Only these parts are copied into the answer, so other billing setup, such as vendors, doesn't
  // reach these users.
  const { patientInvoiceChannels, clients, paymentModes, rates } = lab.setup.invoicing;
  const sold = catalog(lab);
  return {
    revision: lab.log.revisionOf('invoicing'),
    patientInvoiceChannels,
    clients,
    paymentModes,
    rates: rates.map(rate => {
      // A rate whose item isn't found in the catalog is still listed, with a null item.
      const item = findSellableItem(sold, rate.itemKind, rate.itemId);
      return { ...rate, item: item ? { shortCode: item.shortCode, name: item.name, listPricePaise: item.pricePaise } : null };
    }),
  };
}

/** Saves a client. Contact fields that weren't sent keep their values. */
export function saveClient({ lab, param, change }: Ask<'id'>, sent: SaveClientRequest): ClientsSetup {
  const { invoicing } = lab.setup;
  // The result isn't needed. The call refuses a client whose channel doesn't exist.
  known(invoicing.patientInvoiceChannels, sent.patientInvoiceChannelId);
  const id = param('id');
  const before = invoicing.clients.find(client => client.id === id) ?? null;
  // The order of the spreads matters: sent fields replace stored ones, and the id from the path
  // comes last. A field that is missing keeps its value, but one sent as null is cleared.
  const saved: Client = { ...before, ...sent, id };
  change(
    { action: 'client.saved', targetId: id, ...findChangedFields(before, saved) },
    { invoicing: { ...invoicing, clients: replaceRow(invoicing.clients, saved) } },
  );
  return clientsSetup(lab);
}

type RateParam = 'clientId' | 'itemKind' | 'itemId';

/**
 * Saving and removing share one function, in which a null rate means removal.
 */
export const saveRate = (ask: Ask<RateParam>, { rate }: Pick<SaveRateRequest, 'rate'>): ClientsSetup => replaceRate(ask, rate);
export const removeRate = (ask: Ask<RateParam>): ClientsSetup => replaceRate(ask, null);

/** Sets or removes a client's rate for an item. A client has at most one rate for each item. */
function replaceRate({ lab, param, change }: Ask<RateParam>, rate: ClientRate['rate'] | null): ClientsSetup {
  // Path parameters are plain strings, so the schema checks them and narrows the item kind before
  // they are compared or stored.
  const named = read(removeRateRequestSchema, {
    clientId: param('clientId'),
    itemKind: param('itemKind'),
    itemId: param('itemId'),
  });
  const { invoicing } = lab.setup;
  known(invoicing.clients, named.clientId);
  const isNamed = ({ clientId, itemKind, itemId }: ClientRate) =>
    clientId === named.clientId && itemKind === named.itemKind && itemId === named.itemId;
  const before = invoicing.rates.find(isNamed)?.rate ?? null;
  // `filter` makes a new array, so the push below doesn't touch the stored one before `change` has
  // saved the new list. Taking out the old rate first keeps the limit of one rate for each item.
  const rates = invoicing.rates.filter(one => !isNamed(one));
  if (rate) rates.push({ ...named, rate });
  // The short code is for the audit entry. It is null if the item isn't in the catalog, and the
  // rate can still be saved or removed.
  const item = findSellableItem(catalog(lab), named.itemKind, named.itemId)?.shortCode ?? null;
  // The audit entry names the field by the kind of rate, so going from a price of 30_000 to 500
  // basis points shows `pricePaise` before and `percentOffBp` after.
  const told = (one: ClientRate['rate']) => ({
    item,
    ...(one.kind === 'price' ? { pricePaise: one.pricePaise } : { percentOffBp: one.basisPoints }),
  });
  change(
    { action: 'client-rate.saved', targetId: named.clientId, before: before && told(before), after: rate && told(rate) },
    { invoicing: { ...invoicing, rates } },
  );
  return clientsSetup(lab);
}
