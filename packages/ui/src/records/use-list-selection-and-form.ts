import { isFocusLost, type MailboxAdd, type MailboxHandle, useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useAnnounceSaved } from '../reading/screen-reader-status.tsx';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useLeaveGuard } from '../saving/use-leave-guard.tsx';
import { useSelectedOrFirstRecord } from './use-selected-or-first-record.ts';

type Opening = {
  /** The record's id, or null for a new record that isn't saved yet. */
  id: string | null;
  /** The React key of the record's pane. It stays the same when a new record is saved, so that text typed meanwhile is kept. */
  pane: string;
};

type RecordListInput<Row, Data> = {
  shell: { reportDraft: ReportDraft };
  all: readonly Row[];
  /** The rows shown in the list. The first one opens automatically, so the best match of a search must come first. */
  listed: readonly Row[];
  /** The text in the list's search box. */
  search: string;
  /**
   * The rows that match the search. If the open record isn't among them, it closes until the search ends. Without `within`, a
   * search closes no record.
   */
  within?: readonly Row[];
  /** The record that is open at first, even if the list doesn't contain it. */
  startId?: string | undefined;
  reload: () => Promise<Data | null>;
  /** Called when the user opens another record or starts a new one. */
  onMove?: () => void;
};

type Made = {
  /** The id of the new record, if the server chose it. */
  id?: string;
  /**
   * Whether the user has typed more since the save started. If so, or if this function is left out, the form of the new record
   * stays open. Otherwise, the form closes and the first record of the list opens, even if it isn't the new one. If a search had
   * emptied the list, the new record stays open, so that the user sees that it was saved.
   */
  isTypedOn?: () => boolean;
};

type RecordFormLinks = {
  newId?: string;
  /**
   * Reloads the records after a save, and resolves to true if the reload succeeded. If the save created a new record, `made`
   * contains information about it.
   */
  onSaved: (made?: Made) => Promise<boolean>;
  onCancel: () => void;
  onDraft: ReportDraft;
};

/** Manages a list of records and the form beside the list, which shows the open record or a new one. */
export function useListSelectionAndForm<Row extends { id: string }, Data>(input: RecordListInput<Row, Data>) {
  const { shell, all, listed, search, within, startId, reload, onMove } = input;
  const { open: row, choose, stay, stayAt, onTyping, onSearch } = useSelectedOrFirstRecord(all, listed, search, within);
  const { onDraft, guard: askFirst, ask, dialog, leaving } = useLeaveGuard(shell);
  const { saidLine, saySaved } = useAnnounceSaved();

  // The open record while the list doesn't contain it yet, such as a new record or one that was just saved.
  const [ahead, setAhead] = useState<Opening | null>(startId === undefined ? null : { id: startId, pane: startId });
  // The last new record that was saved. Its pane keeps the React key from before the save, so that the form isn't reset.
  const [made, setMade] = useState<Opening | null>(null);
  if (ahead?.id && all.some(({ id }) => id === ahead.id)) {
    stayAt(ahead.id);
    setMade(ahead);
    setAhead(null);
  }
  const open = ahead ? null : row;
  const openId = ahead ? ahead.id : (row?.id ?? null);
  const pane = ahead?.pane ?? (made?.id === openId ? made?.pane : open?.id);
  const latestPane = useLatest(pane);
  const isOpen = (one: string | undefined) => latestPane.current === one;
  const latestListed = useLatest(listed);

  /** Opens a record. If `id` is null, closes the form for a new record, and the previous record appears again. */
  function go(id: string | null) {
    setAhead(null);
    if (id !== null) choose(id);
    onMove?.();
  }

  const [hasTyping, setTyping] = useState(false);
  const hasRow = ahead === null;
  const onRecordDraft = useCallback(
    (typing: boolean) => {
      setTyping(typing);
      if (hasRow) onTyping(typing);
      onDraft(typing);
    },
    [hasRow, onTyping, onDraft],
  );
  const [formRound, setFormRound] = useState(0);
  const guard = (step: () => void) =>
    askFirst(() => {
      if (hasTyping) {
        setTyping(false);
        onTyping(false);
        setFormRound(round => round + 1);
      }
      step();
    });

  // If a change removed the control that had the focus, the focus moves to the list.
  const ref = useRef<MailboxHandle>(null);
  const [readings, setReadings] = useState(0);
  useEffect(() => {
    if (readings > 0 && isFocusLost()) ref.current?.focusList();
  }, [readings]);
  const readAgain = useCallback(async () => {
    stay();
    const read = await reload();
    setReadings(count => count + 1);
    return read;
  }, [reload, stay]);

  return {
    /** The open record, or null if the list doesn't contain it. */
    open,
    /** The id of the open record. Null for a new record and if no record is open. */
    openId,
    /** The id to use for a new record. Null once the list contains that record. */
    newId: ahead?.pane ?? null,
    /** The React key of the open record's pane; undefined if no record is open. */
    pane,
    /**
     * Whether this pane is still open. Check this when a response arrives, because the user may have opened another record
     * meanwhile.
     */
    isOpen,
    /**
     * Returns the callbacks for a form that edits both existing and new records. If the user types more while a new record is
     * being saved, its form stays open and keeps this text. `read` reloads the list of records and resolves to null if that
     * failed.
     */
    formOf: (read: () => Promise<unknown>, onMade?: () => void): RecordFormLinks => ({
      ...(ahead && { newId: ahead.pane }),
      async onSaved({ id, isTypedOn = () => true } = {}) {
        const isMade = ahead !== null && isOpen(pane);
        if (isMade) {
          setAhead({ ...ahead, id: id ?? ahead.pane });
          onMade?.();
        }
        const isRead = (await read()) !== null;
        if (isMade && isOpen(pane) && !isTypedOn() && latestListed.current.length > 0) {
          saySaved();
          choose(null);
          go(null);
        }
        return isRead;
      },
      onCancel: () => guard(() => go(null)),
      onDraft: onRecordDraft,
    }),
    choose,
    /** Keeps the open record selected, even if a reload puts another one first. */
    stay,
    go,
    /**
     * Call this when the search or a filter changes, if you pass the matching rows as `within`. Without this call, a changed
     * record stays open even if it doesn't match.
     */
    onSearch,
    hasTyping,
    /**
     * Runs the given function, such as one that opens another record. If there is unsaved text, the user must first agree to
     * discard it.
     */
    guard,
    /**
     * Runs the given function. If there is unsaved text, the user must first agree to discard it. The text is still kept, because
     * the function may open a dialog that the user can cancel.
     */
    ask,
    /**
     * Runs `step`, an action on the open record. If there is unsaved text, the user must first agree to discard it. The record
     * stays open even if it moves in the list.
     */
    stepOn: (id: string, step: () => void) =>
      guard(() => {
        choose(id);
        step();
      }),
    /** Part of the React key of the open record's form. It changes when the user discards unsaved text, which resets the form. */
    formRound,
    onDraft,
    onRecordDraft,
    readAgain,
    leaveQuestion: dialog,
    /** A "Saved" message, for pages where the form of a new record closes after saving. */
    saidLine,
    /** Properties for the `Mailbox` component. */
    rows: {
      ref,
      leaving,
      selected: openId ?? pane ?? null,
      own: openId,
      // Clicking the row that is already open only marks it as selected. Its form keeps the unsaved text, so the user isn't asked
      // whether to discard it.
      onSelect: (id: string) => (id === openId ? choose(id) : guard(() => go(id))),
    },
    /**
     * Returns the `add` property for the `Mailbox` component. This property shows a button such as "New vendor". Leave it out if
     * the user may not add records.
     */
    adding: (label: string): { add: MailboxAdd } => ({
      add: {
        label,
        place: 'list',
        onAdd: () =>
          guard(() => {
            go(null);
            setAhead({ id: null, pane: crypto.randomUUID() });
          }),
      },
    }),
  };
}
