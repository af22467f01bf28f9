import type { Bridge } from '@orvane/requests';

type Ask = (...args: unknown[]) => Promise<unknown>;

/**
 * Returns an `api` for the screens of the lab `labId`. While the user changes the lab, new requests wait. Once the lab has changed,
 * they are refused. Otherwise the next request of a slow save would reach the other lab.
 */
export function refuseAfterLabChange(api: Bridge, labId: string | null): Bridge {
  /** Resolves to true if the lab has changed. Null if the user hasn't tried to change it. */
  let change: Promise<boolean> | null = null;

  async function askUnlessChanged<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    if (await change) throw new Error('LAB_CHANGED');
    return ask();
  }

  function pickLab(picked: string): Promise<void> {
    // Choosing the open lab again reloads the list of labs. After a change, it would change the lab back.
    if (picked === labId) return askUnlessChanged(() => api.pickLab(picked));
    const answer = api.pickLab(picked);
    const next = answer.then(
      () => true,
      () => {
        if (change === next) change = null;
        return false;
      },
    );
    change = next;
    return answer;
  }

  // Each function is created only once, because components compare the functions that they get.
  const functions: Record<string | symbol, unknown> = { pickLab };
  return new Proxy(functions, {
    get(_, name) {
      const ask = api[name as keyof Bridge] as Ask | undefined;
      if (typeof ask === 'function')
        functions[name] ??= (...args: unknown[]) => (change ? askUnlessChanged(() => ask(...args)) : ask(...args));
      return functions[name];
    },
  }) as unknown as Bridge;
}
