export { arrange, type MailboxAction, type MailboxGroup, type MailboxItem } from './arrange.ts';
export { Mailbox, type MailboxAdd, MailboxDetailTone, type MailboxLeaving, type MailboxProps } from './mailbox.tsx';
export type { MailboxHandle } from './mailbox-list.tsx';
export { KeptRow, type RowKeeper, useNoOwnRow, useNotedRow, useOwnRow } from './own-row.ts';
