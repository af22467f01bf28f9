import type { WaitingKind } from '../menu/home-blocks.ts';
import type { BlockState } from './use-block.ts';
import { isServerKind, type WaitingItem } from './waiting-items.ts';

const ORDER: readonly WaitingKind[] = ['result', 'catalog', 'cash', 'discount'];

type Half = BlockState<WaitingItem[]>;

export type WaitingBlock = Half & {
  /**
   * Returns the state of the request that loads this kind of task. Some kinds come from this computer, others from the server,
   * which is slower.
   */
  halfOf: (kind: WaitingKind) => Half;
};

/** Combines the tasks loaded from this computer with those loaded from the server. */
export function joinWaiting(here: Half, server: Half): WaitingBlock {
  const items = [...(here.data ?? []), ...(server.data ?? [])];
  return {
    data: here.data || server.data ? items.sort((one, other) => ORDER.indexOf(one.kind) - ORDER.indexOf(other.kind)) : null,
    problem: here.problem ?? server.problem,
    offline: here.offline || server.offline,
    needsLogin: here.needsLogin || server.needsLogin,
    reload() {
      here.reload();
      server.reload();
    },
    halfOf: kind => (isServerKind(kind) ? server : here),
  };
}
