import type { Flag, FlaggedRecord } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import { flagText } from '../../flags/flag-words.ts';
import { FlagIcon } from '../../look/action-icons.tsx';
import { useQueuedAnswer } from '../../reading/use-queued-answer.ts';
import { count } from '../../words/count.ts';

/** The words of the open flags on each invoice and on what belongs to it, by the invoice's id. */
type InvoiceFlags = ReadonlyMap<string, readonly string[]>;

export function invoiceFlags(flags: readonly Flag[], records: Readonly<Record<string, FlaggedRecord>>): InvoiceFlags {
  const words = new Map<string, string[]>();
  for (const { id, settled, code, detail } of flags) {
    const record = records[id];
    if (settled || (record?.kind !== 'patient-invoice' && record?.kind !== 'lab-test')) continue;
    const known = words.get(record.patientInvoiceId) ?? [];
    words.set(record.patientInvoiceId, [...known, flagText(code, detail)]);
  }
  return words;
}

const NONE: InvoiceFlags = new Map();

/**
 * Read beside a list, again whenever `round` changes. A list never waits for it: the server is asked too, and may take its time.
 * What was read last stays true enough while it can't be read.
 */
export function useInvoiceFlags(api: Pick<Bridge, 'listFlags' | 'flagRecords'>, round: number): InvoiceFlags {
  const read = async () => invoiceFlags(...(await Promise.all([api.listFlags(), api.flagRecords()])));
  const { answer } = useQueuedAnswer('open', read, round);
  // Mostly there are none, and then no row is worked out again for them.
  return answer && answer.size > 0 ? answer : NONE;
}

const warningWords = (open: readonly string[]) => `${count(open.length, 'open flag', 'open flags')}: ${open.join(' · ')}`;

/** The same warning for who hears the row, which is described by its second line alone. */
export const HeardFlags = ({ open }: { open: readonly string[] | undefined }): ReactNode =>
  open && open.length > 0 && <span className="sr-only">{warningWords(open)} · </span>;

/** A patient's name in a row, with a mark while the invoice has open flags. */
export function withFlagWarning(name: string, open: readonly string[] | undefined): ReactNode {
  if (!open || open.length === 0) return name;
  const words = warningWords(open);
  return (
    <span className="flex items-center gap-1">
      <span className="truncate">{name}</span>
      <span role="img" aria-label={words} title={words} className="shrink-0 text-late">
        <FlagIcon />
      </span>
    </span>
  );
}
