import { namedFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useCallback, useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';
import type { Behind } from '../../invoicing/use-later-balance.ts';
import { heldNow } from '../../records/held-now.ts';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useRecordList } from '../../records/use-record-list.ts';
import { useSwitchOff } from '../../records/use-switch-off.tsx';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { useReadsAfterSync } from './use-reads-after-sync.ts';
import { listedVendors, type VendorsView } from './vendor-list.ts';

type VendorsInput = {
  api: Bridge;
  shell: ShellLink;
  loggedInOffline: boolean;
  /** Another vendor was asked for. */
  onMove: () => void;
};

/** The vendors and what each is owed, as the server has them; which of them are listed, and which one is open. */
export function useVendors({ api, shell, loggedInOffline, onMove }: VendorsInput) {
  const load = async () => {
    // Its new balance may take it down the list, and the next one must not come under the hand.
    records.stay();
    const [vendors, categories] = await Promise.all([api.vendors(), api.vendorCategories()]);
    return { vendors, categories };
  };
  const read = useAdminData(shell, loggedInOffline, load, ENTRY_PROBLEMS);
  const { reload, noteFailure } = read;
  const { vendors = [], categories = [] } = read.data ?? {};

  const [view, setView] = useState<VendorsView>({ words: '', show: 'all', categoryId: null, order: 'owed' });
  const listed = listedVendors(vendors, view);
  const closestFirst = namedFirst(listed, view.words, ({ name }) => [name]);
  const records = useRecordList({ shell, all: vendors, listed: closestFirst, search: view.words, reload, onMove });

  const [version, setVersion] = useState(0);
  const readLedger = useCallback(() => setVersion(before => before + 1), []);
  const readAccounts = useCallback(() => {
    readLedger();
    reload();
  }, [readLedger, reload]);
  /** What was read when something was last written here. */
  const [writtenOver, setWrittenOver] = useState<unknown>();
  const expectAfterSync = useReadsAfterSync(shell, readAccounts);

  const { switchActive, notices: switching } = useSwitchOff({
    records,
    // Five fields alone: what is absent stays as the server has it.
    async send(id, active) {
      const { name, phone = null, note = null } = heldNow(await api.vendors(), one => one.id === id);
      await api.saveVendor({ id, name, phone, note, retired: !active });
    },
    done: 'Vendor retired.',
    noteFailure,
    problems: ENTRY_PROBLEMS,
  });

  return {
    read,
    vendors,
    categories,
    view,
    look: (change: Partial<VendorsView>) => setView(before => ({ ...before, ...change })),
    listed,
    records,
    /** Another number has the open vendor's ledger read again. */
    version,
    catchUp: (behind: Behind) => (behind === 'list' ? reload() : readLedger()),
    /** What was written could not be read back: without a connection it is still to be sent. */
    isUnsent: read.problem !== null && read.data === writtenOver,
    /** Something was written to a vendor's account. */
    accountChanged() {
      setWrittenOver(read.data);
      expectAfterSync();
      shell.statusChanged();
      readAccounts();
    },
    switchActive,
    switching,
  };
}
