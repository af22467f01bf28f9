import { useLatest } from '@orvane/ui-kit';
import { useMemo, useState } from 'react';
import type { CounterLink, ShellLink } from '../menu/shell-link.ts';
import type { NewInvoiceRequests } from './new-invoice-requests.ts';
import type { Holder, Reports } from './use-page-reports.ts';

/** The functions of `ShellLink` that work the same way for every page. */
type Opens = Omit<ShellLink, 'setRowEnd' | 'reportDraft' | 'reportReadProblem'>;

export type ShellLinks = { screen: ShellLink; counter: CounterLink };

type Acts<Link> = Omit<Link, 'canOpenTarget' | 'canOpenEntry'>;

/**
 * Creates the functions through which pages use the menu and the top bar, for example to open a record. The functions stay the
 * same until the menu changes, but always use the latest state.
 */
export function useShellLinks({ typing, tell }: Reports, wishes: NewInvoiceRequests, opens: Opens): ShellLinks {
  const latest = useLatest(opens);
  const [{ screen, counter }] = useState((): { screen: Acts<ShellLink>; counter: Acts<CounterLink> } => {
    const actsOf = (holder: Holder): Acts<ShellLink> => ({
      setRowEnd: rowEnd => tell(holder, { rowEnd }),
      reportDraft(hasDraft) {
        typing[holder] = hasDraft;
        tell(holder, { hasDraft });
      },
      reportReadProblem: readProblem => tell(holder, { readProblem }),
      statusChanged: () => latest.current.statusChanged(),
      onSynced: listener => latest.current.onSynced(listener),
      openNewPatientInvoice: patient => latest.current.openNewPatientInvoice(patient),
      openTarget: target => latest.current.openTarget(target),
      openEntry: (...place) => latest.current.openEntry(...place),
    });
    return {
      screen: actsOf('screen'),
      counter: { ...actsOf('counter'), onNewPatientInvoiceAsked: listener => wishes.listen(listener) },
    };
  });
  // Pages call these two functions while rendering, to find out what the user can open. When the menu changes, both functions are
  // replaced, so that the pages render again.
  const { canOpenTarget, canOpenEntry } = opens;
  return useMemo(() => {
    const asked = { canOpenTarget, canOpenEntry };
    return { screen: { ...screen, ...asked }, counter: { ...counter, ...asked } };
  }, [screen, counter, canOpenTarget, canOpenEntry]);
}
