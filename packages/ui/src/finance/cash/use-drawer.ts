import { useCallback, useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import type { ShellLink } from '../../frame/shell-link.ts';
import { useNewest } from '../../reading/use-newest.ts';
import { problemText } from '../../records/problems.ts';
import { codeOf } from '../../words/refusal.ts';
import { CASH_PROBLEMS } from './cash-problems.ts';

export type Drawer = Awaited<ReturnType<Bridge['drawer']>>;

type State = {
  drawer: Drawer | null;
  /** This computer turned out to have none. */
  hasNone: boolean;
  problem: string | null;
  /** Counts the readings that were answered. */
  version: number;
};

/** What this computer's drawer should hold; the last reading stays while a later one fails. */
export function useDrawer(api: Pick<Bridge, 'isCounter' | 'drawer'>, shell: Pick<ShellLink, 'reportReadProblem'>) {
  const [state, setState] = useState<State>({ drawer: null, hasNone: false, problem: null, version: 0 });
  const begin = useNewest();

  const read = useCallback(async () => {
    const isNewest = begin();
    try {
      const drawer = (await api.isCounter()) ? await api.drawer() : null;
      if (!isNewest()) return;
      setState(({ version }) => ({ drawer, hasNone: drawer === null, problem: null, version: version + 1 }));
      shell.reportReadProblem(false);
    } catch (error) {
      if (!isNewest()) return;
      if (codeOf(error) === 'NOT_A_COUNTER') return setState(now => ({ ...now, hasNone: true }));
      setState(now => ({ ...now, problem: problemText(error, CASH_PROBLEMS) }));
      shell.reportReadProblem(true);
    }
  }, [api, shell, begin]);

  useEffect(() => {
    read();
  }, [read]);

  return { ...state, read };
}
