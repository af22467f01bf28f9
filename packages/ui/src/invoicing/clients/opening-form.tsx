/*
 * Wraps the shared money dialog for one kind of entry, an opening balance. What the user types
 * goes through `parseOpeningBalance`, which also gets `form.today`. The parsed amount, day and
 * note then go to `recordClientOpeningBalance` with the `id` that the dialog supplies, and the day
 * is sent as `asOf`.
 */
import type { Bridge } from '@orvane/requests';
import { Hint } from '@orvane/ui-kit';
import { ClientMoneyDialog, type MoneyFormProps } from './client-money-dialog.tsx';
import { parseOpeningBalance } from './money-entries.ts';

const OLD_BOOKS =
  'Money the client owed before you started using this system. It is added to what they owe, their statements and ageing. It is not counted as a sale.';

/**
 * `today` stays inside `form`, so the dialog and the parser work with the same day.
 */
type OpeningFormProps = MoneyFormProps & { api: Pick<Bridge, 'recordClientOpeningBalance'> };

/** Records an opening balance: what a client owed before the lab used this program. */
export const OpeningForm = ({ api, client, ...form }: OpeningFormProps) => (
  <ClientMoneyDialog
    {...form}
    title={`Opening balance for ${client.name}`}
    confirmLabel="Record opening balance"
    amountLabel="Amount owed (₹)"
    dayLabel="Owed as of"
    read={entry => parseOpeningBalance(entry, form.today)}
    send={(id, { amountPaise, day, note }) =>
      api.recordClientOpeningBalance(client.clientId, { id, amountPaise, asOf: day, note })
    }
    lead={
      <p className="flex items-center gap-1.5 text-small text-muted">
        From the old books <Hint label="Opening balance">{OLD_BOOKS}</Hint>
      </p>
    }
  />
);
