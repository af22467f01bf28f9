import {
  createContext,
  type PointerEvent,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useIgnorePressesWhile } from '../presses/busy.ts';
import { ignorePressAndTypingUntilNoticeClosed, ignoreTypingUntilNoticeClosed, UNSEEN_MS } from '../presses/notice.ts';

/**
 * What Enter or an arrow key in the search box above a list has led to. 'looking' means that the search is still running. 'opened'
 * also includes a record that was open already. 'unseen' is a record that has opened before the user can have seen its row.
 */
export type SearchOutcome = 'looking' | 'opened' | 'unseen' | 'nobody';

/** Connects a search box with the surrounding `Mailbox`. */
export const MailboxSearch = createContext({
  /** Tells the `Mailbox` what Enter or an arrow key in its search box has led to. */
  noteOutcome: (_: SearchOutcome) => {},
  /** Whether Enter has opened nobody, and the user hasn't chosen a row since. */
  hasOpenedNobody: false,
});

/**
 * A search after which no record has opened. `openId` is the row that was open at that time. It is null if there was none, or if it
 * was the row of a new record.
 */
type FailedSearch = { openId: string | null };

type HiddenRecordInput = {
  mailbox: RefObject<HTMLElement | null>;
  /** The element that is hidden. It contains the open record and the column beside the record. */
  pane: RefObject<HTMLElement | null>;
  selected: string | null;
  /** Whether the open row is a new record that isn't saved yet. Its form is never hidden, because it looks different from a record. */
  isNew: boolean;
  /** Whether the screen itself hides the open record. */
  hidesRecord: boolean;
  /** Called if the hidden record must appear again, because it shows an error message or has opened a dialog. */
  onShowRecord: (() => void) | undefined;
};

/**
 * Hides the open record if the user has pressed Enter in the search box, and this has opened nobody. Otherwise the user could take
 * it for the record that they have searched for. It stays mounted, so that nothing typed is lost. It appears again once the
 * search box is empty, the user chooses a row, or an error message appears in it, for example because a save was refused.
 */
export function useHiddenRecord(input: HiddenRecordInput) {
  const { mailbox, pane, selected, isNew, hidesRecord, onShowRecord } = input;
  const [failed, setFailed] = useState<FailedSearch | null>(null);
  const [isLooking, setLooking] = useState(false);
  // While the search is running, clicks on the open record are meant for the next one.
  useIgnorePressesWhile(isLooking);
  const unseenSince = useRef(Number.NEGATIVE_INFINITY);
  function forgetSearch() {
    setFailed(null);
    setLooking(false);
  }
  // If no record was open, the first row found may open by itself. The user hasn't chosen that row, so it stays hidden.
  const hasOpenedAnother = failed !== null && failed.openId !== null && failed.openId !== selected;
  if (hasOpenedAnother) setFailed(null);
  // The text can also be removed by the program, so this checks the box after each change.
  useLayoutEffect(() => {
    const box = mailbox.current?.querySelector<HTMLInputElement>('input[type=search]');
    if (!(failed || isLooking) || box?.value.trim() !== '') return;
    forgetSearch();
    // A link may have opened the hidden record and emptied the box. The record gets the focus before React renders again, and a
    // hidden element can't have the focus.
    if (pane.current && !hidesRecord) pane.current.hidden = false;
  });

  const isHidden = !isNew && (hidesRecord || failed !== null);
  // A new record gets another row when it has been saved. The user hasn't chosen that row, so the record stays hidden.
  const openId = isNew ? null : selected;
  function show() {
    forgetSearch();
    onShowRecord?.();
  }
  const showAfterError = useEffectEvent(() => {
    // The user doesn't expect this record after Enter. Their next keys and clicks are meant for another one.
    if (failed) ignoreTypingUntilNoticeClosed();
    show();
  });
  useEffect(() => {
    const { current: record } = pane;
    if (!isHidden || !record) return;
    const findErrors = () => [...record.querySelectorAll('[role=alert]')].map(message => message.textContent);
    const before = ['', ...findErrors()];
    const watch = new MutationObserver(() => {
      if (!findErrors().every(message => before.includes(message))) showAfterError();
    });
    watch.observe(record, { childList: true, characterData: true, subtree: true });
    return () => watch.disconnect();
  }, [isHidden, pane]);

  function noteOutcome(outcome: SearchOutcome) {
    setLooking(outcome === 'looking');
    if (outcome === 'opened') setFailed(null);
    if (outcome === 'nobody') setFailed({ openId });
    unseenSince.current = outcome === 'unseen' ? performance.now() : Number.NEGATIVE_INFINITY;
  }

  return {
    isHidden,
    hasOpenedNobody: failed !== null,
    isLooking,
    noteOutcome,
    /** Ignores a click on a record that the user can't have seen yet. It was meant for the record that they have searched for. */
    hearClick({ nativeEvent }: PointerEvent) {
      if (nativeEvent.timeStamp - unseenSince.current < UNSEEN_MS) ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    },
    show,
    /** Call this when the user chooses a row. */
    forgetSearch,
  };
}
