export { ActionMessageArea } from './action-message-area.tsx';
export { bringIntoView } from './bring-into-view.ts';
export { EDGE, Hint, type HintProps } from './hint.tsx';
export { NothingFoundStatus, TYPING_PAUSE_MS } from './nothing-found-status.tsx';
export { Notice } from './notice.tsx';
export { UndoNotice, type UndoNoticeProps } from './undo-notice.tsx';
