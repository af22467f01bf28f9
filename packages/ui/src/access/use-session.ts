import type { SessionState } from '@orvane/contracts';
import { LOGGED_OUT } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useNewest } from '../reading/use-newest.ts';
import { lastSaves } from '../saving/last-saves.ts';
import { Kept } from './kept.ts';
import { noteTypedOn, useTypedOnDropped } from './typed-on.ts';

/** How often the session is read while someone is in, in ms. */
const SESSION_POLL_MS = 2000;

/** Taken when the session can't be read: nothing opens. Told from a real logout by being this very record. */
const UNREADABLE: SessionState = { ...LOGGED_OUT };

/** The staff ids of those whose unsaved typing went when they locked. */
const DRAFTS_CLEARED = new Kept<readonly string[]>('drafts-cleared', []);
/** How someone has left, until the back end knows; after a refusal until someone logs in. */
const UNCONFIRMED = new Kept<'lock' | 'logout' | null>('unconfirmed-leave', null);

export type Shown = {
  state: SessionState;
  /** The back end still takes someone for active, whose screens must not come back. */
  lockRefused: boolean;
  /** On the lock screen someone else was to log in. */
  someoneElse: boolean;
};

const isSame = (one: Shown, other: Shown) => JSON.stringify(one) === JSON.stringify(other);

/** Whoever is logged in here, and what they may do with it. */
export function useSession(api: Bridge) {
  const [shown, setShown] = useState<Shown | null>(null);
  const [isLeaving, setLeaving] = useState(false);
  const beginRead = useNewest();
  /** The one person whose screens this page has held. */
  const owner = useRef<string | null>(null);

  /** Tells the back end that someone has left, where it doesn't know yet. */
  const confirmLeft = useCallback(async () => {
    const by = UNCONFIRMED.get();
    if (by === null) return;
    try {
      await api[by]();
      UNCONFIRMED.set(null);
    } catch {
      // The mark stays, and the next page asks for a login.
    }
  }, [api]);

  /**
   * Takes every screen away at once, tells the back end, and loads the page anew: nothing that the person has seen or typed
   * stays in its memory, and no answer from before can bring it back.
   */
  const leave = useCallback(async () => {
    beginRead();
    flushSync(() => setLeaving(true));
    await lastSaves();
    await confirmLeft();
    window.location.reload();
  }, [beginRead, confirmLeft]);

  const take = useCallback(
    (state: SessionState, marks: Partial<Omit<Shown, 'state'>> = {}) => {
      const isLeft = owner.current !== null && state !== UNREADABLE && state.user?.staffId !== owner.current;
      if (isLeft) return leave();
      setShown(before => {
        const next = {
          lockRefused: before?.lockRefused ?? (UNCONFIRMED.get() !== null && state.user !== null),
          someoneElse: before?.someoneElse ?? false,
          ...marks,
          state,
        };
        // An equal state stays the one that it was, so that what is made from it is not made anew.
        return before && isSame(before, next) ? before : next;
      });
    },
    [leave],
  );

  const readAgain = useCallback(
    async (marks?: Partial<Omit<Shown, 'state'>>) => {
      const isNewest = beginRead();
      const state = await api.sessionState().catch(() => UNREADABLE);
      if (isNewest()) take(state, marks);
    },
    [api, beginRead, take],
  );
  useEffect(() => {
    async function begin() {
      // The person may have loaded the page anew before the back end was told that they leave. Told twice, it would also log out
      // those whom the lock holds.
      const state = UNCONFIRMED.get() && (await api.sessionState().catch(() => null));
      if (state?.user) await confirmLeft();
      await readAgain();
    }
    begin();
  }, [api, confirmLeft, readAgain]);

  const staffId = shown && !shown.lockRefused ? shown.state.user?.staffId : undefined;
  useEffect(() => {
    if (staffId === undefined || isLeaving) return;
    owner.current = staffId;
    DRAFTS_CLEARED.set(DRAFTS_CLEARED.get().filter(id => id !== staffId));
    const timer = setInterval(async () => {
      const isNewest = beginRead();
      const state = await api.sessionState().catch(() => null);
      if (state && isNewest()) take(state);
    }, SESSION_POLL_MS);
    return () => clearInterval(timer);
  }, [api, beginRead, take, staffId, isLeaving]);

  useTypedOnDropped(shown !== null && !isLeaving);

  return {
    /** Null until it is known, and while someone leaves. */
    shown: isLeaving ? null : shown,
    draftsCleared: DRAFTS_CLEARED.get(),
    readAgain: useCallback(() => readAgain(), [readAgain]),
    /** Someone logged in or came back. */
    arrive: useCallback(() => {
      UNCONFIRMED.set(null);
      return readAgain({ lockRefused: false, someoneElse: false });
    }, [readAgain]),
    askForSomeoneElse: (someoneElse: boolean) => setShown(before => before && { ...before, someoneElse }),
    lock: (hadDraft: boolean) => {
      if (hadDraft && staffId !== undefined) DRAFTS_CLEARED.set([...DRAFTS_CLEARED.get(), staffId]);
      UNCONFIRMED.set('lock');
      return leave();
    },
    logOut() {
      noteTypedOn();
      UNCONFIRMED.set('logout');
      return leave();
    },
  };
}
