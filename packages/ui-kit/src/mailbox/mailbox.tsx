// A mailbox is a list of records beside the open record. Users work through it without looking at each row. These rules prevent a
// value or a payment from being recorded for the wrong patient:
//
// - **No row moves while the user works.** A row whose work is done stays until the user pauses, leaves the list, or changes the
//   search, the filter or the order (`use-stable-rows.ts`).
// - **Arrow keys open the next record, even if the focus is outside the list.** But they don't if the focused control needs the
//   arrow keys itself. They also don't if the focus is in an unfinished record (`data-keeps-arrows`) or in a question that the
//   user must answer (`data-question`) (`use-keys-outside-list.ts`). In the open record, Home and End open no other record.
// - **After an arrow key has skipped a row that a colleague has finished**, Enter and typed text are ignored for two seconds. The
//   user may think that the skipped row is open.
// - **The list opens the user's last record again** after a reload, a lock or a visit to another screen. Before a screen opens a
//   row by itself, it must call `useLastOpenRowId` (`own-row.ts`).
// - **In an empty search box, ↑, ↓ and Enter start from the open record.** If the box holds text, ↑ and ↓ lead to the first row
//   found. If the user can't have seen this row yet, the next keys, and a click that follows at once, bring the notice about
//   ignored keys.
// - **If Enter in the search box opens no record, the open record is hidden** until the box is empty or the user chooses a row.
//   Otherwise, the user could take it for the record that they searched for, and press its buttons (`use-hidden-record.ts`). This
//   only applies to search boxes in which Enter opens a row (`data-opens-rows`). In other lists, the open record stays visible.
//
// After a change, run `PHRASES=3000 npm run browser -- by-heart`. It types random keys and prints what was recorded for the wrong
// patient.
import { createContext, type ReactNode, type Ref, type RefObject, useContext, useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { Button } from '../buttons/button.tsx';
import { SelectField } from '../fields/select-field.tsx';
import { NothingFoundStatus } from '../notices/nothing-found-status.tsx';
import { PageChrome } from '../pages/page-chrome.ts';
import { useShown } from '../pages/use-shown.ts';
import { classes } from '../theme/classes.ts';
import { type MailboxHandle, MailboxList, type MailboxListProps } from './mailbox-list.tsx';
import { useRememberOpenRow } from './own-row.ts';
import { MailboxSearch, useHiddenRecord } from './use-hidden-record.ts';
import { useRestoreFocusIfRecordStaysOpen } from './use-restore-focus-if-record-stays-open.ts';

export type MailboxAdd = {
  label: string;
  onAdd: () => void;
  /**
   * "list" shows the "add" button above the list. By default, the button is in the page's header, or above the list if the page
   * has no header.
   */
  place?: 'list' | 'header';
  title?: string;
  /** The shortcut key that screen readers announce for the button. The caller must handle this key itself. */
  keys?: string;
  ref?: Ref<HTMLButtonElement>;
};

/** The progress of switching from the open record to another one. The open record is saved first. */
export type MailboxLeaving = {
  /**
   * True while the open record is being saved. Keys typed during this time are meant for the next record, so the open record
   * ignores them.
   */
  isWaiting: boolean;
};

export type MailboxProps<Order extends string = string> = Omit<MailboxListProps, 'handle'> & {
  /** Shown above the list: a search box and filters. */
  toolbar?: ReactNode;
  /** Shown at the start of the line below the toolbar. */
  lead?: ReactNode;
  sort?: { value: string; options: readonly { value: Order; label: string }[]; onChange: (value: Order) => void };
  add?: MailboxAdd;
  /** Shown in the detail pane while no row is selected, or while its record is hidden. */
  nothingOpen?: ReactNode;
  /** Hides the open record, for example while a link to another one is being followed. It stays mounted. */
  hidesRecord?: boolean;
  /** Called if the hidden record must appear again, because it shows an error message or has opened a dialog. */
  onShowRecord?: () => void;
  footer?: ReactNode;
  /**
   * The id of the row to remember, which opens when the user returns to this list. By default it is the selected row. If null,
   * the row that was remembered before is kept.
   */
  own?: string | null;
  /** Whether the open record takes the whole width. The list is then hidden. */
  wide?: boolean;
  narrow?: boolean;
  /** Whether results are entered in the open record. This sets `data-takes-results`, which `hear-presses.ts` explains. */
  takesResults?: boolean;
  /** The third column, after the list and the open record. */
  side?: ReactNode;
  /** Whether `side`, the column beside the open record, is narrow because it shows only a few facts. */
  slimSide?: boolean;
  /** Whether `side` consists of white cards. Its background is then grey instead of white, so that the cards stand out. */
  sideHasCards?: boolean;
  /**
   * Content that stays visible while the user scrolls, such as a save bar. It is at the bottom of `side`, the column beside the
   * open record. In a narrow window, or without `side`, it is at the bottom of the whole detail pane.
   */
  sideFoot?: ReactNode;
  leaving?: MailboxLeaving;
  ref?: Ref<MailboxHandle>;
  /** Forms with unsaved text. They stay in the detail pane even while no row is selected, so that the text isn't lost. */
  forms?: ReactNode;
  /** The open record. */
  children?: ReactNode;
};

/** The background of the open record: the page's grey, or white if the surrounding screen asks for it. */
export const MailboxDetailTone = createContext<'ground' | 'paper'>('ground');

/**
 * A list beside the open record. The list and the record scroll separately. The screen provides the rows and decides which one is
 * open.
 */
export function Mailbox<Order extends string>(props: MailboxProps<Order>) {
  const {
    items,
    selected,
    onSelect,
    own = selected,
    nothingOpen,
    hidesRecord = false,
    onShowRecord,
    wide = false,
    side,
    slimSide = false,
    sideHasCards = false,
    takesResults = false,
    sideFoot,
    leaving,
    forms,
    children,
  } = props;
  const paper = useContext(MailboxDetailTone) === 'paper' && !side;
  const sideGround = !sideHasCards && 'bg-paper [--pane-ground:var(--color-paper)]';
  const { headerSlot } = useContext(PageChrome);
  const slotForAdd = props.add && props.add.place !== 'list' ? headerSlot : null;
  const [mailbox, shown] = useShown<HTMLDivElement>(Boolean(slotForAdd));
  const noteFocus = useRestoreFocusIfRecordStaysOpen(leaving?.isWaiting ?? false);
  useRememberOpenRow(own);
  const pane = useRef<HTMLDivElement>(null);
  const openItem = items.find(({ id }) => id === selected);
  const search = useHiddenRecord({
    mailbox,
    pane,
    selected,
    isNew: own === null || openItem?.isUnsaved === true,
    hidesRecord,
    onShowRecord,
  });
  const isHidden = search.isHidden && !wide;
  const nothing = <div className="grid h-full place-items-center text-muted">{nothingOpen}</div>;
  return (
    <div ref={mailbox} data-mailbox="" data-takes-results={takesResults || undefined} className="flex h-full min-h-0">
      {slotForAdd && props.add && shown && createPortal(<AddButton add={props.add} inHeader />, slotForAdd)}
      {!wide && (
        <MailboxSearch value={search}>
          <ListPane
            {...props}
            add={slotForAdd ? undefined : props.add}
            selected={isHidden ? null : selected}
            onSelect={(...choice) => {
              search.forgetSearch();
              onSelect(...choice);
            }}
          />
        </MailboxSearch>
      )}
      {isHidden && (
        <section aria-label="Detail" className={classes('min-w-0 flex-1 p-3', paper ? 'bg-paper' : 'bg-sheet')}>
          {nothing}
        </section>
      )}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: It only notices a dialog of the hidden record, and clicks that come too early. */}
      <div
        ref={pane}
        hidden={isHidden}
        inert={leaving?.isWaiting || search.isLooking}
        onFocus={isHidden ? search.show : undefined}
        onPointerDownCapture={search.hearClick}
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
          {forms}
          {wide || selected !== null ? children : nothing}
        </section>
        {side && !wide && (
          <section
            aria-label="Beside"
            className={classes(
              'shrink-0 p-3 xl:overflow-x-hidden xl:overflow-y-auto xl:border-l',
              !sideHasCards && 'border-t xl:border-t-0',
              sideGround,
              slimSide ? 'xl:w-75' : 'xl:w-110 2xl:w-130',
            )}
          >
            {side}
          </section>
        )}
        {sideFoot && !wide && (
          <div className={classes('sticky bottom-0 z-2 col-start-2 xl:static xl:w-0 xl:min-w-full xl:border-l', sideGround)}>
            {sideFoot}
          </div>
        )}
      </div>
    </div>
  );
}

function ListPane<Order extends string>(props: MailboxProps<Order>) {
  const { toolbar, lead, sort, add, footer, narrow = false, ref, ...list } = props;
  const hasLine = Boolean(lead || sort || add);
  const pane = useRef<HTMLDivElement>(null);
  return (
    <div ref={pane} className={classes('flex shrink-0 flex-col border-r bg-paper', narrow ? 'w-75 2xl:w-85' : 'w-80 2xl:w-90')}>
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
      <NothingFound pane={pane} />
      {footer && <div className="border-t px-3 py-1.5 text-small text-muted tabular-nums">{footer}</div>}
    </div>
  );
}

/**
 * Announces the text of the list to screen readers if a search has emptied the list. The search box and the text belong to the
 * screen, so this reads both from the page after each render. The screen sets `data-is-searching` on the box during the search.
 */
function NothingFound({ pane }: { pane: RefObject<HTMLElement | null> }) {
  const [search, setSearch] = useState({ query: '', text: '' });
  useEffect(() => {
    const box = pane.current?.querySelector<HTMLInputElement>('input[type=search]');
    const empty = box?.matches('[data-is-searching]') ? null : pane.current?.querySelector('[data-empty]');
    const next = { query: box?.value ?? '', text: empty?.textContent ?? '' };
    setSearch(before => (before.query === next.query && before.text === next.text ? before : next));
  });
  return <NothingFoundStatus {...search} />;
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
