import {
  Button,
  FormFoot,
  ignorePressAndTypingUntilNoticeClosed,
  ignoreTypingUntilNoticeClosed,
  isFocusLost,
  isIncompletePress,
  leadsAlong,
  letterOf,
  Notice,
  REACTS_MS,
  Surface,
} from '@orvane/ui-kit';
import { type KeyboardEvent, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isTypingOrInMenu } from '../keys/is-typing.ts';
import { KeyCap } from '../keys/key-cap.tsx';
import { useAttempt } from '../saving/use-attempt.ts';
import { GoOnContext } from '../saving/use-leave-after-saves.ts';
import type { RefusalWords } from '../words/refusal.ts';
import { QuestionText } from './question-text.tsx';
import { useEarlyEnterFilter } from './use-early-enter-filter.ts';

const QUESTION = 'Did it print?';

const PROBLEMS: RefusalWords = {
  FORBIDDEN: 'You don’t have permission to do that. Ask your administrator.',
  NOTHING_TO_CONFIRM: 'That can no longer be confirmed, so nothing was recorded. Print it again.',
};

type PrintedQuestionProps = {
  /** The document's name in messages, such as "invoice R1-081126-0900-001". */
  what: string;
  /** Whether the document was opened in the computer's PDF viewer because no print dialog could be shown. */
  isInViewer: boolean;
  /** Records that the document was printed. If that fails, the question "Did it print?" stays open. */
  onPrinted: () => Promise<unknown>;
  onNotPrinted: () => void;
  /** False if the question must not get the focus, because the user's next key could answer it by mistake. */
  takesFocus?: boolean;
};

/** Asks whether a document was printed, if the print dialog didn't tell or the computer's PDF viewer prints it. */
export function PrintedQuestion({ what, isInViewer, onPrinted, onNotPrinted, takesFocus = true }: PrintedQuestionProps) {
  const { busy, problem, run } = useAttempt(PROBLEMS);
  const yes = useRef<HTMLButtonElement>(null);
  const { isWaiting } = useContext(GoOnContext);
  // If `takesFocus` is true and the user isn't typing, moves the focus to "Yes" when the question appears. Does the same if the
  // answer couldn't be recorded, because the disabled button had lost the focus.
  useLayoutEffect(() => {
    if (takesFocus && !busy && !isWaiting && !isTypingOrInMenu()) yes.current?.focus();
  }, [takesFocus, busy, isWaiting]);

  // If the focus is lost when the question closes, it returns to the element that had it before the question appeared.
  const [askedFrom] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (isFocusLost() && askedFrom instanceof HTMLElement) askedFrom.focus({ preventScroll: true });
    },
    [askedFrom],
  );

  const sayYes = () => run(onPrinted);

  const { askedFor, dropsEarlyEnter } = useEarlyEnterFilter();

  function answer(event: KeyboardEvent) {
    const leadsToAnother = event.key === 'Tab' || isIncompletePress(event.nativeEvent);
    if (leadsToAnother || event.ctrlKey || event.metaKey || event.altKey) return;
    event.stopPropagation();
    const isYes = letterOf(event) === 'y';
    // Users who expect this question may press Y at once. Any other key is ignored at first, because the user hasn't read the
    // question yet.
    if (!isYes && askedFor(event) < REACTS_MS) return ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
    if (dropsEarlyEnter(event)) return;
    const worksButton = (event.key === 'Enter' || event.key === ' ') && event.target instanceof HTMLButtonElement;
    if (worksButton) return;
    event.preventDefault();
    if (busy) return;
    if (isYes) return sayYes();
    onNotPrinted();
    // If the user pressed an arrow key, it was meant to open another invoice. Text typed next is probably meant for that invoice,
    // so it is ignored.
    if (leadsAlong(event)) ignoreTypingUntilNoticeClosed();
  }

  return (
    <Surface role="dialog" aria-label={QUESTION} tabIndex={-1} onKeyDown={answer} className="grid gap-3 p-4 outline-none">
      <p className="font-bold">{QUESTION}</p>
      <FormFoot>
        <Button ref={yes} size="sm" variant="primary" disabled={busy} onClick={sayYes}>
          <KeyCap>Y</KeyCap> Yes, it printed
        </Button>
        <Button size="sm" disabled={busy} onClick={onNotPrinted}>
          Not printed (any other key)
        </Button>
      </FormFoot>
      <QuestionText>
        {isInViewer
          ? `${what.charAt(0).toUpperCase() + what.slice(1)} opened in the computer’s PDF viewer. Print it from there.`
          : `The print dialog didn’t say whether ${what} was printed. Look at the printer, unless you saved a file.`}
      </QuestionText>
      {problem && <Notice tone="problem">{problem}</Notice>}
    </Surface>
  );
}
