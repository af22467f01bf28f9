export { isFocusLost } from './focus-lost.ts';
export { dropUnseen, isPartOfPress, LOOKS_UP_MS, REACTS_MS, typesText, UNSEEN_MS } from './hear-presses.ts';
export { Presses, useHeldPresses } from './presses.tsx';
export { awaitOpening, endOpening } from './typed-ahead.ts';
export { useSeen } from './use-seen.ts';
