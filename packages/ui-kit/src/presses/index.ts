export { useHeldPresses } from './busy.ts';
export { isFocusLost } from './focus-lost.ts';
export { dropSecond, noteInVain } from './hear-presses.ts';
export { drop, dropUnseen, holdTyping, LOOKS_UP_MS, REACTS_MS, UNSEEN_MS } from './notice.ts';
export { Presses } from './presses.tsx';
export { awaitOpening, endOpening } from './typed-ahead.ts';
export { usePressSeen, useSeen } from './use-seen.ts';
export { isPartOfPress, leadsAlong, letterOf, placeOf, typesIntoBox, typesText } from './which-key.ts';
