import { useEffect, useEffectEvent } from 'react';

/**
 * An account that was read later than the list beside it may say that something else is owed by now. The list is then read again,
 * once with each answer.
 */
export function useLaterBalance(account: { owedPaise: number } | null, listedPaise: number, readList: () => void): void {
  const compare = useEffectEvent(() => {
    if (account && account.owedPaise !== listedPaise) readList();
  });
  useEffect(() => compare(), [account]);
}
