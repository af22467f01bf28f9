export { isFocusLost } from './focus-lost.ts';
export { dropSecond, isPartOfPress, LOOKS_UP_MS, REACTS_MS, typesText } from './hear-presses.ts';
export { drop, dropUnseen, holdTyping, UNSEEN_MS } from './missed.ts';
export { Presses, useHeldPresses } from './presses.tsx';
export { awaitOpening, endOpening } from './typed-ahead.ts';
export { usePressSeen, useSeen } from './use-seen.ts';
