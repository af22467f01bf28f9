import type { MailboxAdd, MailboxHandle } from '@orvane/ui-kit';
import { isFocusLost } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';
import { useSaidSaved } from '../reading/said-line.tsx';
import type { ReportDraft } from '../saving/unsaved-typing.ts';
import { useLeaveGuard } from '../saving/use-leave-guard.tsx';
import { useOpenRecord } from './use-open-record.ts';

/** In the place of a record's id, while a new one is made. */
const NEW = 'new';

type RecordListInput<Row, Data> = {
  shell: { reportDraft: ReportDraft };
  all: readonly Row[];
  listed: readonly Row[];
  /** Where a chosen record has to be to stay open; all unless given. One that a search hides opens again after it. */
  within?: readonly Row[];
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
  const { shell, all, listed, within, reload, onMove } = input;
  const { open, choose, stay, hasTyping, onTyping, onSearch } = useOpenRecord(all, listed, within);
  const { onDraft, guard: askFirst, dialog, leaving } = useLeaveGuard(shell);
  const [newId, setNewId] = useState<string | null>(null);
  const latestNewId = useRef(newId);
  latestNewId.current = newId;
  const isNew = newId !== null;
  const { saidLine, saySaved } = useSaidSaved();

  // A record that was made here keeps the form that it was made in, whatever id the server gave it.
  const [made, setMade] = useState<{ id: string; pane: string } | null>(null);

  function go(id: string | null) {
    setNewId(null);
    choose(id);
    onMove?.();
  }
  function goOnAs(id: string) {
    const pane = latestNewId.current;
    if (pane !== null) setMade({ id, pane });
    go(id);
  }

  const onRecordDraft = useCallback(
    (typing: boolean, isSending?: boolean) => {
      onTyping(typing);
      onDraft(typing, isSending);
    },
    [onTyping, onDraft],
  );
  const [formRound, setFormRound] = useState(0);
  const guard = (step: () => void, name?: string) =>
    askFirst(() => {
      if (hasTyping) {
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

  /**
   * A new record was saved: its form stays until that was read, or the first record would flash by in its place, and then goes
   * on, unless the person has done so already. Tells whether it was read.
   */
  async function afterMaking(id: string, reading: Promise<unknown>, goOn: () => void): Promise<boolean> {
    const read = await reading;
    if (latestNewId.current === id) goOn();
    return read !== null;
  }

  return {
    /** Null while a new one is made. */
    open: isNew ? null : open,
    /** The id that a new record will have, while it is made. */
    newId,
    /** The key of the open record's pane, or of the new one's; undefined while none is open. */
    pane: newId ?? (open && made?.id === open.id ? made.pane : open?.id),
    /**
     * Of a form that serves the open record and a new one alike: once saved, that goes on as the record's own, with what was typed
     * meanwhile. `read` gives null where it failed.
     */
    formOf: (read: () => Promise<unknown>, onMade: () => void): RecordFormLinks => ({
      onCancel: () => guard(() => go(null)),
      ...(newId === null
        ? { onSaved: async () => (await read()) !== null, onDraft: onRecordDraft }
        : {
            newId,
            onSaved: ({ id = newId, isTypedOn = () => true } = {}) =>
              afterMaking(newId, read(), () => {
                if (!isTypedOn()) {
                  saySaved();
                  return go(null);
                }
                onMade();
                goOnAs(id);
              }),
            onDraft,
          }),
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
      selected: isNew ? NEW : (open?.id ?? null),
      // Pressed, the row that stood open by itself becomes the chosen one; that asks nothing of the typing in its form.
      onSelect: (id: string) => (!isNew && id === open?.id ? choose(id) : guard(() => go(id), nameOf(id))),
    },
    /** Of the mailbox too, for those who may add: "New vendor". */
    adding: (label: string): { add: MailboxAdd } => ({
      add: {
        label,
        place: 'list',
        onAdd: () =>
          guard(() => {
            go(null);
            setNewId(crypto.randomUUID());
          }),
      },
    }),
  };
}
