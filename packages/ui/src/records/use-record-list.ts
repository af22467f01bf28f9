import { isFocusLost, type MailboxAdd, type MailboxHandle, useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useSaidSaved } from '../reading/said-line.tsx';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useLeaveGuard } from '../saving/use-leave-guard.tsx';
import { useOpenRecord } from './use-open-record.ts';

type Opening = {
  /** Null for a new record until it is saved. */
  id: string | null;
  /** The key of its pane, which stands on once it is saved, with what was typed meanwhile. */
  pane: string;
};

type RecordListInput<Row, Data> = {
  shell: { reportDraft: ReportDraft };
  all: readonly Row[];
  /** The first opens by itself, so that with a search the one that it names comes first. */
  listed: readonly Row[];
  /** What is searched for in the list. */
  search: string;
  /** Where a chosen record has to be to stay open; all unless given. One that a search hides opens again after it. */
  within?: readonly Row[];
  /** Opens with the screen, also where the list lacks it. */
  startId?: string | undefined;
  reload: () => Promise<Data | null>;
  /** Another row was asked for, or a new record: what the last one had open closes with it. */
  onMove?: () => void;
};

type Made = {
  /** Where the server chose it. */
  id?: string;
  /** For a list whose first record opens once a new one is saved, unless that was typed in since. */
  isTypedOn?: () => boolean;
};

type RecordFormLinks = {
  newId?: string;
  /** The server has said yes; given what it made of a new record. Tells whether the record was read again. */
  onSaved: (made?: Made) => Promise<boolean>;
  onCancel: () => void;
  onDraft: ReportDraft;
};

/** A list of records with one of them, or a new one, open in its form beside it. */
export function useRecordList<Row extends { id: string; name: string }, Data>(input: RecordListInput<Row, Data>) {
  const { shell, all, listed, search, within, startId, reload, onMove } = input;
  const { open: row, choose, stay, stayAt, onTyping, onSearch } = useOpenRecord(all, listed, search, within);
  const { onDraft, guard: askFirst, ask, dialog, leaving } = useLeaveGuard(shell);
  const { saidLine, saySaved } = useSaidSaved();

  // What stands open before the list has it: a new record, one that was just made, or the one asked for at the start.
  const [ahead, setAhead] = useState<Opening | null>(startId === undefined ? null : { id: startId, pane: startId });
  // From then on it is a record like any other, in the pane that it was made in.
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

  /** Null for a new record, and back from it: whichever was open stays the one to come back to. */
  function go(id: string | null) {
    setAhead(null);
    if (id !== null) choose(id);
    onMove?.();
  }

  const [hasTyping, setTyping] = useState(false);
  const hasRow = ahead === null;
  const onRecordDraft = useCallback(
    (typing: boolean, isSending?: boolean) => {
      setTyping(typing);
      if (hasRow) onTyping(typing);
      onDraft(typing, isSending);
    },
    [hasRow, onTyping, onDraft],
  );
  const [formRound, setFormRound] = useState(0);
  const guard = (step: () => void, name?: string) =>
    askFirst(() => {
      if (hasTyping) {
        setTyping(false);
        onTyping(false);
        setFormRound(round => round + 1);
      }
      step();
    }, name);
  const nameOf = (id: string) => all.find(row => row.id === id)?.name;

  // Where a change took away the control that had the focus, the list takes it.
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
    /** Null while the list lacks it. */
    open,
    /** Null while a new one is made, or none is open. */
    openId,
    /** The id that a new record may take, until it was read. */
    newId: ahead?.pane ?? null,
    /** The key of the open record's pane, or of the new one's; undefined while none is open. */
    pane,
    /** For an answer that may come after the person has gone on. */
    isOpen,
    /**
     * Of a form that serves the open record and a new one alike: once saved, that goes on as the record's own, with what was typed
     * meanwhile. `read` gives null where it failed.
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
        if (isMade && isOpen(pane) && !isTypedOn()) {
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
    /** The open record stays open, though a new reading may put another one first. */
    stay,
    go,
    /** With `within`: the search or a filter was changed. */
    onSearch,
    hasTyping,
    /** Runs the step, once nothing typed would be lost by it unasked. */
    guard,
    /** The same for a step that may come to nothing: the typing counts until its form closes. */
    ask,
    /** The same with a step on the open record, which stays open whatever that changes in the list's order. */
    stepOn: (id: string, step: () => void) =>
      guard(() => {
        choose(id);
        step();
      }),
    /** The open record's form begins anew with each: a step may give up its typing and leave the record open. */
    formRound,
    onDraft,
    onRecordDraft,
    readAgain,
    leaveQuestion: dialog,
    /** Where the form of a new record closes with its save. */
    saidLine,
    /** Of the mailbox. */
    rows: {
      ref,
      leaving,
      selected: openId ?? pane ?? null,
      own: openId,
      // Pressed, the row that stood open by itself becomes the chosen one; that asks nothing of the typing in its form.
      onSelect: (id: string) => (id === openId ? choose(id) : guard(() => go(id), nameOf(id))),
    },
    /** Of the mailbox too, for those who may add: "New vendor". */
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
