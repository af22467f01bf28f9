import type { Flag, FlaggedRecord } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import type { ReactNode } from 'react';
import { flagText } from '../flags/flag-words.ts';
import { FlagIcon } from '../look/action-icons.tsx';
import { NameInRow } from '../look/name-in-row.tsx';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';
import { count } from '../words/count.ts';

/** The texts of the open flags (warnings not yet settled) on each invoice and its tests, by the invoice's id. */
type InvoiceFlags = ReadonlyMap<string, readonly string[]>;

export function groupOpenFlagsByInvoice(flags: readonly Flag[], records: Readonly<Record<string, FlaggedRecord>>): InvoiceFlags {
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
 * Loads the open flags (warnings on records) of all invoices, and reloads them when `round` changes. Lists are shown without
 * waiting for the flags, because the server may respond slowly. If loading fails, the previous flags are kept.
 */
export function useInvoiceFlags(api: Pick<Bridge, 'listFlags' | 'flagRecords'>, round: number): InvoiceFlags {
  const read = async () => groupOpenFlagsByInvoice(...(await Promise.all([api.listFlags(), api.flagRecords()])));
  const { answer } = useQueuedAnswer('open', read, round);
  // Usually there are no flags. Returning the same empty map then keeps the rows from being computed again.
  return answer && answer.size > 0 ? answer : NONE;
}

const warningWords = (open: readonly string[]) => `${count(open.length, 'open flag', 'open flags')}: ${open.join(' · ')}`;

/** Screen readers miss the flag icon in a row's first line. So the second line repeats the warning as hidden text. */
export const ScreenReaderFlags = ({ open }: { open: readonly string[] | undefined }): ReactNode =>
  open && open.length > 0 && <span className="sr-only">{warningWords(open)} · </span>;

/** The patient's name for the row of an invoice, with a flag icon if the invoice has open flags (warnings). */
export function withFlagWarning(name: string, open: readonly string[] | undefined): ReactNode {
  if (!open || open.length === 0) return name;
  const words = warningWords(open);
  return (
    <span className="flex items-center gap-1">
      <span className="truncate">
        <NameInRow name={name} />
      </span>
      <span role="img" aria-label={words} title={words} className="shrink-0 text-late">
        <FlagIcon />
      </span>
    </span>
  );
}
