import type { TableEditRow } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useDraft } from '../saving/use-draft.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { EditRowActions } from './edit-row-actions.tsx';
import { useChange } from './use-change.ts';
import { findFormChanges } from './use-record-form.ts';

type OpenRow<Values> = {
  /** The key of the row being edited, or null for a new row. */
  key: string | null;
  /** The id for a new record. It stays the same if saving is repeated, so that the record isn't created twice. */
  newId: string;
  start: Values;
  draft: Values;
};

export type InlineEditOptions = {
  /** Whether changes are enabled. The open row closes when this becomes false. */
  canChange: boolean;
  onDraft?: ReportDraft;
  /** Called if saving fails. Pass the `noteFailure` of `useAdminData`, which disables changes while the server can't be used. */
  onFailure?: (error: unknown) => void;
  problems?: RefusalWords;
};

/** Manages a table row that is edited in place, or a new row at the top of the table. */
export function useInlineEdit<Values extends object>({ canChange, onDraft, onFailure, problems }: InlineEditOptions) {
  const [open, setOpen] = useState<OpenRow<Values> | null>(null);
  const { run, busy, problem, setProblem } = useChange(onFailure ?? null, problems);
  const changes = open ? findFormChanges(open.draft, open.start) : {};
  useDraft(onDraft, Object.keys(changes).length > 0);
  if (open && !canChange) setOpen(null);

  /** Opens a row for editing. Unsaved text in another open row is discarded without asking. */
  function begin(key: string | null, values: Values) {
    if (!canChange || busy) return;
    setProblem(null);
    setOpen({ key, newId: crypto.randomUUID(), start: values, draft: values });
  }
  // Ignores typing while the row is being saved. It would be lost when the row closes.
  const set = (patch: Partial<Values>) => {
    if (!busy) setOpen(row => row && { ...row, draft: { ...row.draft, ...patch } });
  };
  function cancel() {
    if (busy) return;
    setProblem(null);
    setOpen(null);
  }
  function save(check: (draft: Values) => string | null, work: (draft: Values) => Promise<unknown>, onSaved: () => void) {
    if (!open || busy) return;
    const stop = check(open.draft);
    if (stop !== null) {
      setProblem(stop);
      return;
    }
    run(async () => {
      await work(open.draft);
      setOpen(null);
      onSaved();
    });
  }

  type RowEdit = Pick<TableEditRow, 'label' | 'cells' | 'onSave'>;
  /** Returns the properties that `DataTable` needs for the row being edited, or undefined if no row is being edited. */
  const rowEdit = ({ label, cells, onSave }: RowEdit): TableEditRow | undefined =>
    open
      ? {
          key: open.key,
          label,
          cells,
          onSave,
          onCancel: cancel,
          problem,
          actions: <EditRowActions key={open.key} busy={busy} onSave={onSave} onCancel={cancel} />,
        }
      : undefined;

  return { open, draft: open?.draft ?? null, changes, begin, set, cancel, save, busy, problem, rowEdit };
}
