export { isFocusLost } from './focus-lost.ts';
export { isPartOfPress, leadsAlong, typesIntoBox, typesText } from './hear-presses.ts';
export { drop, dropSecond, dropUnseen, holdTyping, LOOKS_UP_MS, noteInVain, REACTS_MS, UNSEEN_MS } from './missed.ts';
export { Presses } from './presses.tsx';
export { awaitOpening, endOpening } from './typed-ahead.ts';
export { usePressSeen, useSeen } from './use-seen.ts';
export { useHeldPresses } from './waits.ts';
export { letterOf, placeOf } from './which-key.ts';
