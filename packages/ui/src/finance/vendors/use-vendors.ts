import { sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useCallback, useState } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useActiveSwitchWithUndo } from '../../records/use-active-switch-with-undo.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { useListSelectionAndForm } from '../../records/use-list-selection-and-form.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import type { Behind } from '../use-reload-outdated-balance.ts';
import { useReloadWhenSaveSynced } from './use-reload-when-save-synced.ts';
import { listedVendors, type VendorsView } from './vendor-list.ts';

type VendorsInput = {
  api: Bridge;
  shell: ShellLink;
  loggedInOffline: boolean;
  /** Called when the user opens another vendor. */
  onMove: () => void;
};

/** Loads the vendors with their balances, and manages the list's filters and the open vendor. */
export function useVendors({ api, shell, loggedInOffline, onMove }: VendorsInput) {
  const load = async () => {
    // Keeps the open vendor selected, even if its new balance moves it down the list.
    records.stay();
    const [vendors, categories] = await Promise.all([api.vendors(), api.vendorCategories()]);
    return { vendors, categories };
  };
  const read = useAdminData(shell, loggedInOffline, load, ENTRY_PROBLEMS);
  const { reload, noteFailure } = read;
  const { vendors = [], categories = [] } = read.data ?? {};

  const [view, setView] = useState<VendorsView>({ words: '', show: 'all', categoryId: null, order: 'owed' });
  const listed = listedVendors(vendors, view);
  const closestFirst = sortExactNamesFirst(listed, view.words, ({ name }) => [name]);
  const records = useListSelectionAndForm({ shell, all: vendors, listed: closestFirst, search: view.words, reload, onMove });

  const [version, setVersion] = useState(0);
  const readLedger = useCallback(() => setVersion(before => before + 1), []);
  const readAccounts = useCallback(() => {
    readLedger();
    reload();
  }, [readLedger, reload]);
  /**
   * The vendor list that was shown when the user last saved an entry in a vendor's account. Until a newer list is loaded, the
   * balances don't include that entry.
   */
  const [writtenOver, setWrittenOver] = useState<unknown>();
  const expectAfterSync = useReloadWhenSaveSynced(shell, readAccounts);

  const { switchActive, notices: switching } = useActiveSwitchWithUndo({
    records,
    // Sends only the fields that the server requires. The server leaves all other fields as they are.
    async send(id, active) {
      const { name, phone = null, note = null } = requireRowInFreshList(await api.vendors(), one => one.id === id);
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
    /** The open vendor's ledger reloads whenever this number changes. */
    version,
    catchUp: (behind: Behind) => (behind === 'list' ? reload() : readLedger()),
    /**
     * True if the list couldn't be reloaded after an entry was saved on this computer. The server probably can't be reached then,
     * so it doesn't have the entry yet.
     */
    isUnsent: read.problem !== null && read.data === writtenOver,
    /** Called after something was saved to a vendor's account. */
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
