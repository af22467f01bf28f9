import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useRef, useState } from 'react';
import type { Behind } from '../../finance/use-reload-outdated-balance.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useActiveSwitchWithUndo } from '../../records/use-active-switch-with-undo.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { type ClientsView, filterClients, joinRows } from './client-list.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';
import { useClientDebtsByAge } from './use-client-debts-by-age.ts';

type ClientsInput = {
  api: Bridge;
  shell: ShellLink;
  loggedInOffline: boolean;
  /** The month for which the billed amounts are shown. */
  month: string;
  /** Called when the user opens another client. */
  onMove: () => void;
};

/** The data of the Clients screen: clients and balances from the server, the filtered list, and the open client. */
export function useClients({ api, shell, loggedInOffline, month, onMove }: ClientsInput) {
  const [version, setVersion] = useState(0);
  /**
   * True after a change failed. The server may have saved it anyway. So when the list of clients is reloaded next, the debts and
   * the open client's ledger are reloaded too.
   */
  const mayBeMade = useRef(false);
  function readMoneyAgain() {
    mayBeMade.current = false;
    setVersion(before => before + 1);
  }
  const load = async () => {
    // A new balance can move the open client down the list. `stay` keeps this client open. Otherwise, the first client in the
    // list would open instead.
    records.stay();
    const [setup, balances] = await Promise.all([api.getClientsSetup(), api.listClientBalances(month)]);
    if (mayBeMade.current) readMoneyAgain();
    return { setup, rows: joinRows(setup.clients, balances) };
  };
  const read = useAdminData(shell, loggedInOffline, load, CLIENT_PROBLEMS);
  const rows = read.data?.rows ?? [];
  function noteFailure(error: unknown) {
    mayBeMade.current = true;
    read.noteFailure(error);
  }

  const [timesBehind, setTimesBehind] = useState(0);
  const aged = useClientDebtsByAge(api, loggedInOffline, version + timesBehind);

  const [view, setView] = useState<ClientsView>({ words: '', show: 'all', order: 'owes' });
  const listed = filterClients(rows, view);
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ name }) => [name]);
  const records = useListSelectionAndForm({
    shell,
    all: rows,
    listed: closestFirst,
    search: view.words,
    reload: read.reload,
    onMove,
  });

  const { switchActive, notices: switching } = useActiveSwitchWithUndo({
    records,
    // The request must contain the client's name, channel, payer and discount, so the current values are loaded first. Contact
    // details are left out, because the server keeps the stored ones if they are missing.
    async send(id, active) {
      const { patientInvoiceChannelId, name, clientPays, percentOffBp } = requireRowInFreshList(
        (await api.getClientsSetup()).clients,
        one => one.id === id,
      );
      await api.saveClient({ id, patientInvoiceChannelId, name, clientPays, percentOffBp, hidden: !active });
    },
    done: 'Client deactivated.',
    noteFailure,
    problems: CLIENT_PROBLEMS,
  });

  return {
    read,
    noteFailure,
    rows,
    view,
    look: (change: Partial<ClientsView>) => setView(before => ({ ...before, ...change })),
    listed,
    records,
    /** What each client owes, split by how long it has been owed. The keys are client ids. Null until it is loaded. */
    aged,
    /** Changing this number reloads the open client's ledger. */
    version,
    readMoneyAgain,
    /**
     * Reloads the outdated balance. `behind` says whether it is the one in the list or the one in the open client's ledger. In
     * both cases, also reloads how long the debts have been unpaid.
     */
    catchUp(behind: Behind) {
      if (behind === 'account') return readMoneyAgain();
      setTimesBehind(before => before + 1);
      read.reload();
    },
    /** Reloads the list of clients, their debts and the open client's ledger. */
    readAllAgain() {
      readMoneyAgain();
      return records.readAgain();
    },
    switchActive,
    switching,
  };
}
