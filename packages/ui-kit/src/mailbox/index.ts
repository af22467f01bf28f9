export { arrange, type MailboxAction, type MailboxGroup, type MailboxItem } from './arrange.ts';
export { Mailbox, type MailboxAdd, MailboxDetailTone, type MailboxLeaving, type MailboxProps } from './mailbox.tsx';
export type { MailboxHandle } from './mailbox-list.tsx';
export { KeptRow, type RowKeeper, useForgetOpenRowWhenDone, useLastOpenRowId, useRememberOpenRow } from './own-row.ts';
export { MailboxSearch } from './use-hidden-record.ts';
export { useOnPauseOrHidden } from './use-on-pause-or-hidden.ts';
