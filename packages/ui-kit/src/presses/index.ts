export { noteOpening, useIgnorePressesWhile } from './busy.ts';
export { isFocusLost } from './focus-lost.ts';
export { ignoreSecondPress, noteNothingOpened, noteNotOpened } from './hear-presses.ts';
export { drop, ignorePressAndTyping, LOOKS_UP_MS, REACTS_MS, startIgnoringTyping, UNSEEN_MS } from './notice.ts';
export { PressGuard } from './press-guard.tsx';
export { useIgnoreEarlyPresses, useVisibleDurationMs } from './use-visible-duration-ms.ts';
export { isPartOfPress, leadsAlong, letterOf, physicalKeyOf, typesIntoBox, typesText } from './which-key.ts';
