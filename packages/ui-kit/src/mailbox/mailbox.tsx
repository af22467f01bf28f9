import { createContext, type ReactNode, type Ref, useContext } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '../buttons/button.tsx';
import { SelectField } from '../fields/select-field.tsx';
import { PageChrome } from '../pages/page-chrome.ts';
import { UnopenedRecordName } from '../pages/unopened-record-name.ts';
import { useShown } from '../pages/use-shown.ts';
import { classes } from '../theme/classes.ts';
import { type MailboxHandle, MailboxList, type MailboxListProps } from './mailbox-list.tsx';
import { useRememberOpenRow } from './own-row.ts';
import { useRestoreFocusIfStaying } from './use-restore-focus-if-staying.ts';

export type MailboxAdd = {
  label: string;
  onAdd: () => void;
  /** "list" keeps the button with the list; otherwise it goes to the header line around the page, where there is one. */
  place?: 'list' | 'header';
  title?: string;
  /** Announced only: the screen handles the key. */
  keys?: string;
  ref?: Ref<HTMLButtonElement>;
};

/** The open item makes way for another once it is saved. */
export type MailboxLeaving = {
  /** What is typed now is meant for the other one. */
  isWaiting: boolean;
  /** Names the other one, where a refusal has kept it from opening. */
  unopened: string | null;
};

export type MailboxProps<Order extends string = string> = Omit<MailboxListProps, 'handle'> & {
  /** Above the list: a search box and filters. */
  toolbar?: ReactNode;
  /** At the start of the line under the toolbar. */
  lead?: ReactNode;
  sort?: { value: string; options: readonly { value: Order; label: string }[]; onChange: (value: Order) => void };
  add?: MailboxAdd;
  /** Stands in the detail pane while nothing is selected. */
  nothingOpen?: ReactNode;
  footer?: ReactNode;
  /** Where the selected item is no row yet: the row to open again, or null for the one before. */
  own?: string | null;
  /** The open item takes the whole width. */
  wide?: boolean;
  narrow?: boolean;
  /** A third column beside the detail. */
  side?: ReactNode;
  /** That column holds a few facts and leaves its width to the open item. */
  slimSide?: boolean;
  /** Stays in sight at the foot of that column, and of the whole pane where there is none or it moves under the detail. */
  sideFoot?: ReactNode;
  leaving?: MailboxLeaving;
  ref?: Ref<MailboxHandle>;
  /** The open item. */
  children?: ReactNode;
};

/** The ground of the open item: the page's grey, or white where the area around the screen asks for it. */
export const MailboxDetailTone = createContext<'ground' | 'paper'>('ground');

/** A list beside the open item, each scrolling on its own. The screen owns the rows and which of them is open. */
export function Mailbox<Order extends string>(props: MailboxProps<Order>) {
  const unopenedAround = useContext(UnopenedRecordName);
  return (
    <UnopenedRecordName value={props.leaving?.unopened ?? unopenedAround}>
      <Panes {...props} />
    </UnopenedRecordName>
  );
}

function Panes<Order extends string>(props: MailboxProps<Order>) {
  const { selected, own = selected, nothingOpen, wide = false, side, slimSide = false, sideFoot, leaving, children } = props;
  const paper = useContext(MailboxDetailTone) === 'paper' && !side;
  const { headerSlot } = useContext(PageChrome);
  const slotForAdd = props.add && props.add.place !== 'list' ? headerSlot : null;
  const [mailbox, shown] = useShown<HTMLDivElement>(Boolean(slotForAdd));
  const noteFocus = useRestoreFocusIfStaying(leaving?.isWaiting ?? false);
  useRememberOpenRow(own);
  return (
    <div ref={mailbox} data-mailbox="" className="flex h-full min-h-0">
      {slotForAdd && props.add && shown && createPortal(<AddButton add={props.add} inHeader />, slotForAdd)}
      {!wide && <ListPane {...props} add={slotForAdd ? undefined : props.add} />}
      <div
        inert={leaving?.isWaiting ?? false}
        className={classes(
          'min-w-0 flex-1',
          side && !wide
            ? 'has-data-save-bar:scroll-pb-24 overflow-y-auto max-xl:[--pane-foot:0px] xl:grid xl:grid-cols-[minmax(0,1fr)_auto] xl:grid-rows-[minmax(0,1fr)_auto] xl:overflow-visible'
            : 'flex flex-col',
          paper ? 'bg-paper [--pane-ground:var(--color-paper)]' : 'bg-sheet',
        )}
      >
        <section
          aria-label="Detail"
          onFocus={noteFocus}
          className={classes(
            'min-w-0 flex-1 has-data-save-bar:scroll-pb-24 p-3',
            side && !wide ? 'xl:row-span-2 xl:overflow-x-hidden xl:overflow-y-auto' : 'overflow-x-hidden overflow-y-auto',
          )}
        >
          {wide || selected !== null ? children : <div className="grid h-full place-items-center text-muted">{nothingOpen}</div>}
        </section>
        {side && !wide && (
          <section
            aria-label="Beside"
            className={classes(
              'shrink-0 p-3 xl:overflow-x-hidden xl:overflow-y-auto xl:border-l',
              slimSide ? 'xl:w-75' : 'xl:w-110 2xl:w-130',
            )}
          >
            {side}
          </section>
        )}
        {sideFoot && !wide && (
          <div className="sticky bottom-0 z-2 col-start-2 xl:static xl:w-0 xl:min-w-full xl:border-l">{sideFoot}</div>
        )}
      </div>
    </div>
  );
}

function ListPane<Order extends string>(props: MailboxProps<Order>) {
  const { toolbar, lead, sort, add, footer, narrow = false, ref, ...list } = props;
  const hasLine = Boolean(lead || sort || add);
  return (
    <div className={classes('flex shrink-0 flex-col border-r bg-paper', narrow ? 'w-75 2xl:w-85' : 'w-80 2xl:w-90')}>
      {(toolbar || hasLine) && (
        <div className="grid grid-cols-[minmax(0,1fr)] gap-2 border-b p-3">
          {toolbar}
          {hasLine && (
            <div className={classes('flex items-center gap-1.5 text-small', !(lead && add) && 'flex-wrap')}>
              {lead && <div className="max-w-full shrink-0">{lead}</div>}
              {sort && (
                <span className="inline-flex min-w-0 items-center gap-1.5">
                  <span aria-hidden="true" className="text-muted">
                    Sort:
                  </span>
                  <SelectField label="Sort" labelStyle="hidden" size="xs" className="w-auto min-w-0 truncate" {...sort} />
                </span>
              )}
              {add && (
                <span className="ml-auto shrink-0">
                  <AddButton add={add} />
                </span>
              )}
            </div>
          )}
        </div>
      )}
      <MailboxList {...list} handle={ref} />
      {footer && <div className="border-t px-3 py-1.5 text-small text-muted tabular-nums">{footer}</div>}
    </div>
  );
}

function AddButton({ add, inHeader = false }: { add: MailboxAdd; inHeader?: boolean }) {
  return (
    <Button
      ref={add.ref}
      variant={inHeader ? 'primary' : 'soft'}
      size={inHeader ? 'sm' : 'xs'}
      title={add.title}
      aria-keyshortcuts={add.keys}
      onClick={add.onAdd}
    >
      {!inHeader && <span aria-hidden="true">+</span>}
      {add.label}
    </Button>
  );
}
