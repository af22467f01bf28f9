import { useRef, useState } from 'react';
import type { NewInvoiceWishes } from './new-invoice-wishes.ts';
import type { CounterLink, ShellLink } from './shell-link.ts';
import type { Holder, Reports } from './use-reports.ts';

/** What a screen can ask for, whichever it is. */
type Opens = Omit<ShellLink, 'setRowEnd' | 'reportDraft' | 'reportReadProblem'>;

export type ShellLinks = { screen: ShellLink; counter: CounterLink };

/** The links of the open screen and of the counter: they stay the same as long as the shell lives, and act on its latest state. */
export function useShellLinks({ typing, tell }: Reports, wishes: NewInvoiceWishes, opens: Opens): ShellLinks {
  const latest = useRef(opens);
  latest.current = opens;
  const [links] = useState((): ShellLinks => {
    const linkOf = (holder: Holder): ShellLink => ({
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
      canOpenTarget: kind => latest.current.canOpenTarget(kind),
      openEntry: (...place) => latest.current.openEntry(...place),
      canOpenEntry: (...place) => latest.current.canOpenEntry(...place),
    });
    return {
      screen: linkOf('screen'),
      counter: { ...linkOf('counter'), onNewPatientInvoiceAsked: listener => wishes.listen(listener) },
    };
  });
  return links;
}
