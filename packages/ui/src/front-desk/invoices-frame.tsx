import { KeyBar, Mailbox, type MailboxProps } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';
import { InvoiceCount } from '../invoice-lists/complete-from.tsx';
import { ListPage } from '../invoice-lists/list-page.tsx';
import type { DraftPanes } from './use-draft-panes.tsx';

type InvoicesFrameProps = Pick<
  MailboxProps,
  'ref' | 'items' | 'view' | 'selected' | 'onSelect' | 'toolbar' | 'lead' | 'empty' | 'wide' | 'hidesRecord' | 'folded' | 'onFold'
> & {
  drafts: DraftPanes;
  problem: string | null;
  /** The day since which this computer has all finished invoices. Null if none can be missing from the list. */
  completeFrom: string | null;
  /** Whether the list leaves out older invoices because it would get too long. */
  hasMore: boolean;
  isSearching: boolean;
  notices?: ReactNode;
  place: Ref<HTMLDivElement>;
  /** The details of the open invoice, if it is a saved one. */
  children: ReactNode;
};

/** The layout of the front desk's list of invoices: unsaved ones on top, saved ones below. */
export function InvoicesFrame(props: InvoicesFrameProps) {
  const { drafts, items, problem, notices, place, view, completeFrom, hasMore, isSearching, children, ...list } = props;
  const { selected } = list;
  // The form of a new invoice already shows the shortcut Ctrl+N. So the list shows the shortcut only while no such form is open.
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
        // Rows normally keep their positions until the user pauses. They may also move when a new invoice is started, because
        // users at a busy front desk hardly pause.
        view={[view, drafts.begun]}
        add={drafts.add}
        forms={drafts.panes}
        nothingOpen="Choose an invoice to see it (↑ ↓ moves)"
        footer={
          <InvoiceCount
            shown={items.length}
            note={drafts.note}
            completeFrom={completeFrom}
            hasMore={hasMore}
            isSearching={isSearching}
          />
        }
      >
        {namesNew && <KeyBar label="List keys" keys={LIST_KEYS} />}
        {children}
      </Mailbox>
    </ListPage>
  );
}

const LIST_KEYS = [{ key: 'Ctrl+N', text: 'New invoice' }];
