export { isClickOnNothing } from './boxes.ts';
export { ignoreKeysWhilePrinting, useIgnorePressesWhile } from './busy.ts';
export { countPresses } from './count-presses.ts';
export { isFocusLost } from './focus-lost.ts';
export { ignoreSecondPress } from './hear-presses.ts';
export {
  drop,
  ignorePressAndTypingUntilNoticeClosed,
  ignoreTypingUntilNoticeClosed,
  LOOKS_UP_MS,
  REACTS_MS,
  READS_MS,
  UNSEEN_MS,
} from './notice.ts';
export {
  allowTypingAfterNothingOpened,
  allowTypingOnceSeen,
  ignoreTypingAfterNothingOpened,
  ignoreTypingUntilNoticed,
  noteOpening,
  noteOpeningFailed,
} from './openings.ts';
export { PressGuard } from './press-guard.tsx';
export { useIsPressSeen, useMsSinceUnexpectedChange } from './use-ms-since-unexpected-change.ts';
export { isIncompletePress, leadsAlong, letterOf, physicalKeyOf, typesIntoBox, typesText } from './which-key.ts';
