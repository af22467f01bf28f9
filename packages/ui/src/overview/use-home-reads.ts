/*
 * Gathers the state of the Home page's cards from separate `useBlock` calls, so each read loads
 * and fails by itself. Waiting tasks are read in two parts, local and server, which `joinWaiting`
 * merges into one card. Permissions are checked inside the read functions, not around the hooks,
 * because React needs the same hooks in the same order on each render.
 */
import type { MyDay } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { HomeBlocks, WaitingKind } from '../menu/home-blocks.ts';
import type { ShellLink } from '../menu/shell-link.ts';
import { labToday } from '../reading/lab-time-zone.ts';
import { joinWaiting } from './join-waiting.ts';
import type { HomeReads } from './needs.ts';
import { type BlockState, useBlock } from './use-block.ts';
import { isServerKind, readWaiting } from './waiting-items.ts';

type Shown = { blocks: HomeBlocks; kinds: readonly WaitingKind[]; api: Bridge; shell: ShellLink; now: () => Date };

/** Loads the data for the cards on the Home page. Sends no request for cards that the user isn't allowed to see. */
export function useHomeReads({ blocks, kinds, api, shell, now }: Shown): HomeReads & { myDay: BlockState<MyDay> } {
  // Calls `now()` at each read, so a page left open past midnight asks for the new day.
  const today = () => labToday(api, now());
  // Returns a read function and requests nothing yet. With no kinds left after the filter, the
  // read gives an empty list.
  const readKinds = (ofServer: boolean) => () =>
    readWaiting(
      api,
      kinds.filter(kind => isServerKind(kind) === ofServer),
      today,
    );
  const here = useBlock(readKinds(false), shell);
  // Discounts and cash mismatches come from the server, so a sync is no reason to read them again.
  // The timer still reloads them.
  const server = useBlock(readKinds(true), shell, { onSync: false });
  return {
    waiting: joinWaiting(here, server),
    toCollect: useBlock(async () => (blocks.toCollect ? api.toCollect() : { rows: [], total: 0 }), shell),
    day: useBlock(async () => (blocks.readyToPrint ? api.workInvoiceList() : null), shell),
    band: useBlock(async () => (blocks.readyToPrint ? api.openWorkInvoices() : []), shell),
    worklist: useBlock(async () => (blocks.toTest || blocks.sentBack ? api.worklist({}) : []), shell),
    myDay: useBlock(async () => (blocks.numbers === 'mine' ? api.myDay() : {}), shell),
    flags: useBlock(async () => (blocks.flags ? api.listFlags() : []), shell),
    notTaken: useBlock(async () => (blocks.flags ? api.listConflicts() : []), shell),
  };
}
