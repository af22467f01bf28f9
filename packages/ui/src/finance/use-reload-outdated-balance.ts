import { useEffect, useEffectEvent } from 'react';

/** Which of two balances is outdated: the one in the list, or the one of the open account. */
export type Behind = 'list' | 'account';

/**
 * Compares the balance in a list with that of the open account. If one balance changes and they then differ, the other one is
 * reloaded. This happens only once for each change, to avoid endless reloading.
 */
export function useReloadOutdatedBalance(
  account: { owedPaise: number } | null,
  listedPaise: number,
  readAgain: (behind: Behind) => void,
): void {
  const compare = useEffectEvent((behind: Behind) => {
    if (account && account.owedPaise !== listedPaise) readAgain(behind);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: A newly loaded account may show that the list is outdated.
  useEffect(() => compare('list'), [account]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: The effect must run when the balance in the list changes.
  useEffect(() => compare('account'), [listedPaise]);
}
