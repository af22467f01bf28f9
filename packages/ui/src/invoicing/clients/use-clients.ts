import { namedFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useRef, useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
import { heldNow } from '../../records/held-now.ts';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useRecordList } from '../../records/use-record-list.ts';
import { useSwitchOff } from '../../records/use-switch-off.tsx';
import type { Behind } from '../use-later-balance.ts';
import { type ClientsView, joinRows, listedClients } from './client-list.ts';
import { CLIENT_PROBLEMS } from './client-text.ts';
import { useOutstanding } from './use-outstanding.ts';

type ClientsInput = {
  api: Bridge;
  shell: ShellLink;
  loggedInOffline: boolean;
  /** What was billed is told for this month. */
  month: string;
  /** Another client was asked for. */
  onMove: () => void;
};

/** The clients and what each owes, as the server has them; which of them are listed, and which one is open. */
export function useClients({ api, shell, loggedInOffline, month, onMove }: ClientsInput) {
  const [version, setVersion] = useState(0);
  /** A change failed, and the server may have made it all the same. */
  const mayBeMade = useRef(false);
  function readMoneyAgain() {
    mayBeMade.current = false;
    setVersion(before => before + 1);
  }
  const load = async () => {
    // Its new balance may take it down the list, and the next one must not come under the hand.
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
  const aged = useOutstanding(api, loggedInOffline, version + timesBehind);

  const [view, setView] = useState<ClientsView>({ words: '', show: 'all', order: 'owes' });
  const listed = listedClients(rows, view);
  const closestFirst = namedFirst(listed, view.words, ({ name }) => [name]);
  const records = useRecordList({ shell, all: rows, listed: closestFirst, search: view.words, reload: read.reload, onMove });

  const { switchActive, notices: switching } = useSwitchOff({
    records,
    // With the client's terms as they are by now. Its contact stays out of it: sent empty, it would be wiped.
    async send(id, active) {
      const { patientInvoiceChannelId, name, clientPays, percentOffBp } = heldNow(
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
    /** What clients owe by age; null until it was read. */
    aged,
    /** Another number has the open client's ledger read again. */
    version,
    readMoneyAgain,
    /** What clients owe by age is read again in either case. */
    catchUp(behind: Behind) {
      if (behind === 'account') return readMoneyAgain();
      setTimesBehind(before => before + 1);
      read.reload();
    },
    /** After a change of a client's money or terms. */
    readAllAgain() {
      readMoneyAgain();
      return records.readAgain();
    },
    switchActive,
    switching,
  };
}
