import { useLatest } from '@orvane/ui-kit';
import { useMemo, useState } from 'react';
import type { NewInvoiceWishes } from './new-invoice-wishes.ts';
import type { CounterLink, ShellLink } from './shell-link.ts';
import type { Holder, Reports } from './use-reports.ts';

/** What a screen can ask for, whichever it is. */
type Opens = Omit<ShellLink, 'setRowEnd' | 'reportDraft' | 'reportReadProblem'>;

export type ShellLinks = { screen: ShellLink; counter: CounterLink };

type Acts<Link> = Omit<Link, 'canOpenTarget' | 'canOpenEntry'>;

/** The links of the open screen and of the counter: they stay the same while the menu does, and act on the shell's latest state. */
export function useShellLinks({ typing, tell }: Reports, wishes: NewInvoiceWishes, opens: Opens): ShellLinks {
  const latest = useLatest(opens);
  const [{ screen, counter }] = useState((): { screen: Acts<ShellLink>; counter: Acts<CounterLink> } => {
    const actsOf = (holder: Holder): Acts<ShellLink> => ({
      setRowEnd: rowEnd => tell(holder, { rowEnd }),
      reportDraft(hasDraft, isSending = false) {
        typing[holder] = hasDraft;
        tell(holder, { isSending });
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
  // What screens ask while they are drawn has them drawn again once its answer may be another.
  const { canOpenTarget, canOpenEntry } = opens;
  return useMemo(() => {
    const asked = { canOpenTarget, canOpenEntry };
    return { screen: { ...screen, ...asked }, counter: { ...counter, ...asked } };
  }, [screen, counter, canOpenTarget, canOpenEntry]);
}
