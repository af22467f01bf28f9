import { KeyBar, Mailbox, type MailboxProps } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';
import { ListPage } from '../laboratory/lists/list-page.tsx';
import { count } from '../words/count.ts';
import type { DraftPanes } from './use-draft-panes.tsx';

type InvoicesFrameProps = Pick<
  MailboxProps,
  'ref' | 'items' | 'view' | 'selected' | 'onSelect' | 'toolbar' | 'lead' | 'empty' | 'wide' | 'folded' | 'onFold'
> & {
  drafts: DraftPanes;
  problem: string | null;
  notices?: ReactNode;
  place: Ref<HTMLDivElement>;
  /** The open saved invoice. */
  children: ReactNode;
};

/** The front desk's one list of invoices: those being made on top, the saved ones under them. */
export function InvoicesFrame({ drafts, items, problem, notices, place, view, children, ...list }: InvoicesFrameProps) {
  const { selected } = list;
  // A counter names the key among its own.
  const namesNew = drafts.add && (selected === null || !drafts.isDraft(selected));
  return (
    <ListPage
      title="Invoices"
      problem={problem}
      place={place}
      notices={
        <>
          {drafts.dialogs}
          {notices}
        </>
      }
    >
      <Mailbox
        {...list}
        label="Invoices"
        items={[...drafts.rows, ...items]}
        // The next one takes the place of the last one saved: at a counter hands hardly rest.
        view={[view, drafts.begun]}
        add={drafts.add}
        nothingOpen="Choose an invoice to see it (↑ ↓ moves)"
        footer={`${count(items.length, 'invoice', 'invoices')}${drafts.note}`}
      >
        {drafts.panes}
        {namesNew && <KeyBar label="List keys" keys={LIST_KEYS} />}
        {children}
      </Mailbox>
    </ListPage>
  );
}

const LIST_KEYS = [{ key: 'Ctrl+N', text: 'New invoice' }];
