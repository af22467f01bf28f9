import { useEffect, useEffectEvent } from 'react';

/** Which was read earlier than the other: the list of all balances, or the open account. */
export type Behind = 'list' | 'account';

/**
 * The list and the open account beside it may say that different amounts are owed by now. Whichever is behind is then read again,
 * once with each answer to the other.
 */
export function useLaterBalance(
  account: { owedPaise: number } | null,
  listedPaise: number,
  readAgain: (behind: Behind) => void,
): void {
  const compare = useEffectEvent((behind: Behind) => {
    if (account && account.owedPaise !== listedPaise) readAgain(behind);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: A new account balance is compared with the list.
  useEffect(() => compare('list'), [account]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: A new balance in the list is compared with the account.
  useEffect(() => compare('account'), [listedPaise]);
}
