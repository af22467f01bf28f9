import type { CounterLink } from '../src/menu/shell-link.ts';

type MadeUpShell = {
  link: CounterLink;
  /** Notifies the scene that a sync has finished. */
  finishSync: () => void;
};

/** A fake `CounterLink` that records every call. The user may open every page, but nothing opens. */
export function madeUpShell(note: (name: string, ...args: unknown[]) => void): MadeUpShell {
  const listeners = new Set<() => void>();
  return {
    finishSync: () => {
      for (const listener of [...listeners]) listener();
    },
    link: {
      setRowEnd: node => note('setRowEnd', node ? 'something' : null),
      reportDraft: hasDraft => note('reportDraft', hasDraft),
      reportReadProblem: failing => note('reportReadProblem', failing),
      statusChanged: () => note('statusChanged'),
      onSynced: listener => {
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      openNewPatientInvoice: patient => note('openNewPatientInvoice', patient),
      openTarget: target => note('openTarget', target),
      canOpenTarget: () => true,
      openEntry: (...place) => note('openEntry', ...place),
      canOpenEntry: () => true,
      onNewPatientInvoiceAsked: () => () => {},
    },
  };
}
