import type { MailboxAdd } from '@orvane/ui-kit';
import { useCallback, useRef, useState } from 'react';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useLeaveGuard } from '../saving/use-leave-guard.tsx';

/** In the place of a record's id, while a new one is made. */
const NEW = 'new';

type Opening = { id: string; editor: string };

/**
 * A list of records with one of them, or a new one, open in its editor: the chosen one, or until then the first listed. Unlike
 * in `useRecordList`, a new record's editor stays when it is saved, with what is typed meanwhile.
 */
export function useEditorList(shell: { reportDraft: ReportDraft }, listed: readonly { id: string; name: string }[]) {
  const { onDraft, guard, dialog, leaving } = useLeaveGuard(shell);
  const [chosen, setChosen] = useState<Opening | null>(null);
  const [round, setRound] = useState(1);
  const [hasTyping, setTyping] = useState(false);
  const first = listed[0]?.id;
  const open = chosen ?? (first === undefined ? null : { id: first, editor: first });
  const latest = useRef(open);
  latest.current = open;

  const choose = (id: string | null) => setChosen(id === null ? null : { id, editor: id });
  function startNew() {
    setRound(round + 1);
    setChosen({ id: NEW, editor: `${NEW} ${round}` });
  }
  const nameOf = (id: string) => listed.find(row => row.id === id)?.name;
  /** Keeps its record open, whatever the list shows. */
  const keep = useCallback(() => setChosen(latest.current), []);

  return {
    openId: open?.id ?? null,
    /** The open editor's key. */
    editor: open?.editor ?? null,
    hasTyping,
    keep,
    /** The new record of that editor was saved, unless it has been left by now. */
    saved: (editor: string | null, id: string) => setChosen(now => (now?.editor === editor ? { ...now, id } : now)),
    close() {
      onDraft(false);
      choose(null);
    },
    /** Of the open editor, whose typing keeps its record open. */
    onDraft: useCallback(
      (typing: boolean, isSending?: boolean) => {
        if (typing) keep();
        setTyping(typing);
        onDraft(typing, isSending);
      },
      [keep, onDraft],
    ),
    leaveQuestion: dialog,
    /** Of the mailbox. */
    rows: {
      leaving,
      selected: open?.id ?? null,
      // Pressed, the row that stood open by itself becomes the chosen one.
      onSelect: (id: string) => (id === open?.id ? keep() : guard(() => choose(id), nameOf(id))),
    },
    /** Of the mailbox too, for those who may add: "New package". */
    adding: (label: string): { add: MailboxAdd } => ({ add: { label, place: 'list', onAdd: () => guard(startNew) } }),
  };
}
