import type { TableEditRow } from '@orvane/ui-kit';
import { useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { EditRowActions } from './edit-row-actions.tsx';
import { useChange } from './use-change.ts';
import { useDraft } from './use-draft.ts';
import { changesOf } from './use-record-form.ts';

type OpenRow<Values> = {
  /** Null for a new row. */
  key: string | null;
  /** The id that a new row will have: saved twice, it is still one. */
  newId: string;
  start: Values;
  draft: Values;
};

export type InlineEditOptions = {
  /** The row closes when this turns off. */
  canChange: boolean;
  onDraft?: ReportDraft;
  /** The screen's `noteFailure`; without it a refusal leaves its changes on. */
  onFailure?: (error: unknown) => void;
  problems?: RefusalWords;
};

/** Edits one row of a table where it stands, or a new one at its top. */
export function useInlineEdit<Values extends object>({ canChange, onDraft, onFailure, problems }: InlineEditOptions) {
  const [open, setOpen] = useState<OpenRow<Values> | null>(null);
  const { run, busy, problem, setProblem } = useChange(onFailure ?? null, problems);
  const changes = open ? changesOf(open.draft, open.start) : {};
  useDraft(onDraft, Object.keys(changes).length > 0, busy);
  if (open && !canChange) setOpen(null);

  /** Drops the row that is open, unasked. */
  function begin(key: string | null, values: Values) {
    if (!canChange || busy) return;
    setProblem(null);
    setOpen({ key, newId: crypto.randomUUID(), start: values, draft: values });
  }
  // While a save runs its row stays as it was sent: what was typed since would go with it.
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
    run(undefined, async () => {
      await work(open.draft);
      setOpen(null);
      onSaved();
    });
  }

  type RowEdit = Pick<TableEditRow, 'label' | 'cells' | 'onSave'>;
  /** The open row for its table; undefined while none is. */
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
