import type { SessionState } from '@orvane/contracts';
import { LOGGED_OUT } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { drop } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useNewestRequest } from '../reading/use-newest-request.ts';
import { discardRefusedSaves, finishSaves, savesInterruptedBy } from '../saving/running-saves.ts';
import { WindowValue } from '../saving/window-value.ts';
import { useIgnoreTypingAfterLogout, watchForTypingAfterLogout } from './typed-on.ts';

/** The time between two checks of the session while a user is logged in, in ms. */
const SESSION_POLL_MS = 2000;

/**
 * The state used when the session can't be loaded: nobody is logged in. It is a separate object, so that it can be told apart
 * from a real logout.
 */
const UNREADABLE: SessionState = { ...LOGGED_OUT };

/** The staff ids of users whose unsaved text was cleared when they locked the computer. */
const DRAFTS_CLEARED = new WindowValue<readonly string[]>('drafts-cleared', []);
/**
 * Says whether the last user locked the application or logged out. Null once the back end has confirmed the lock or logout, or
 * once somebody has logged in or unlocked the application.
 */
const UNCONFIRMED = new WindowValue<'lock' | 'logout' | null>('unconfirmed-leave', null);

export type Shown = {
  state: SessionState;
  /** True if locking or logging out failed. The user's pages stay hidden, because someone else may be at the computer now. */
  lockRefused: boolean;
  /** Whether another user wants to log in from the lock screen. */
  someoneElse: boolean;
};

const isSame = (one: Shown, other: Shown) => JSON.stringify(one) === JSON.stringify(other);

/** Keeps track of who is logged in on this computer. Also locks the application and logs users out. */
export function useSession(api: Bridge) {
  const [shown, setShown] = useState<Shown | null>(null);
  const [isLeaving, setLeaving] = useState(false);
  const [, setSavesEnded] = useState(false);
  const beginRead = useNewestRequest();
  /** The staff id of the logged-in user, or null before a login. After a logout, it stays set until the page reloads. */
  const owner = useRef<string | null>(null);

  /**
   * Tells the back end that the user has locked the application or logged out, unless the back end has already confirmed this.
   */
  const confirmLeft = useCallback(async () => {
    const by = UNCONFIRMED.get();
    if (by === null) return;
    try {
      await api[by]();
      UNCONFIRMED.set(null);
    } catch {
      // The request to lock or log out failed, so the back end may still treat the user as logged in. `UNCONFIRMED` stores the
      // request, so that it is sent again after the page reloads. If that fails too, the page asks for a login.
    }
  }, [api]);

  const hasLeft = useRef(false);
  /**
   * Runs when the user has locked the application or logged out, or when the back end has ended the session. Hides all screens
   * immediately, and then reloads the window, so that nothing that the user has seen or typed stays in memory. `beforeClosing` is
   * called after the last save. Its `isSaving` is true if a save took too long to wait for. If `waitsForSlow` is false, the user has
   * already waited for the running saves and agreed to leave without them.
   */
  const leave = useCallback(
    async ({ waitsForSlow = true, beforeClosing = (_isSaving: boolean) => {} } = {}) => {
      if (hasLeft.current) return;
      hasLeft.current = true;
      beginRead();
      // The hidden screens stay in the page until their saves have ended, because a save may need them for its next request.
      hidePageAndIgnoreKeys();
      await finishSaves({ waitsForSlow });
      // This is checked before the next render. Forms that close during that render count as saving for a moment, even if they have
      // nothing to send.
      const isSaving = savesInterruptedBy('session').length > 0;
      // Renders the results of the saves, so that `beforeClosing` finds out what is still unsaved.
      flushSync(() => setSavesEnded(true));
      beforeClosing(isSaving);
      // Without this, the screens would send refused changes again when they close.
      discardRefusedSaves();
      flushSync(() => setLeaving(true));
      await confirmLeft();
      window.location.reload();
    },
    [beginRead, confirmLeft],
  );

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
        // Keeps the old object if nothing has changed, so that components that use it aren't rendered again.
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
      // If the back end hasn't confirmed the last request to lock or log out, the request is sent again. This is done only if a
      // user is logged in and the application isn't locked. On the lock screen, several users may still be logged in, and a
      // logout request would log out all of them.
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

  useIgnoreTypingAfterLogout(shown !== null && !isLeaving);

  return {
    /**
     * Decides whether the application, the lock screen or the login page is shown. Null while the session is loading, and while
     * the user is locking the application or logging out.
     */
    shown: isLeaving ? null : shown,
    draftsCleared: DRAFTS_CLEARED.get(),
    readAgain: useCallback(() => readAgain(), [readAgain]),
    /** Call this after a user has logged in or unlocked the computer. */
    arrive: useCallback(() => {
      UNCONFIRMED.set(null);
      return readAgain({ lockRefused: false, someoneElse: false });
    }, [readAgain]),
    askForSomeoneElse: (someoneElse: boolean) => setShown(before => before && { ...before, someoneElse }),
    /** `hasDraft` says whether unsaved text will be lost. It is called after the last save. */
    lock(hasDraft: () => boolean) {
      UNCONFIRMED.set('lock');
      return leave({
        beforeClosing(isSaving) {
          // What is still being saved may be lost.
          if ((isSaving || hasDraft()) && staffId !== undefined) DRAFTS_CLEARED.set([...DRAFTS_CLEARED.get(), staffId]);
        },
      });
    },
    logOut() {
      watchForTypingAfterLogout();
      UNCONFIRMED.set('logout');
      return leave({ waitsForSlow: false });
    },
  };
}

/** Hides everything at once, until the page is reloaded. The hidden screens must not react to the next user's keys. */
function hidePageAndIgnoreKeys() {
  document.body.hidden = true;
  window.addEventListener('keydown', drop, true);
}
