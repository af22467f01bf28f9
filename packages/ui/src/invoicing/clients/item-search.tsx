import { isUnrelatedNumber, itemNames } from '@orvane/domain';
import {
  classes,
  ignorePressAndTypingUntilNoticeClosed,
  LOOKS_UP_MS,
  leadsAlong,
  NothingFoundStatus,
  Notice,
  SearchField,
  useIgnorePressesWhile,
} from '@orvane/ui-kit';
import { type KeyboardEvent, type Ref, useEffect, useId, useRef, useState } from 'react';
import { SearchIcon } from '../../look/action-icons.tsx';
import { anchorOf, FoundList } from '../../look/found-list.tsx';
import { SearchBoxOption } from '../../look/search-box-option.tsx';
import { useSearchWithHighlight } from '../../reading/use-search-with-highlight.ts';
import { noItemText, useTestCodeBox } from '../../reading/use-test-code-box.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { formatRupees } from '../../words/money-text.ts';
import type { Item } from './use-items.ts';

type ItemSearchProps = {
  find: (typed: string) => Promise<Item[]>;
  /** Items that already have a rate are listed, but can't be picked. */
  isPriced: (item: Item) => boolean;
  /** Whether another rate can be added now. If not, Enter brings the notice about ignored keys. */
  canAdd: boolean;
  onPick: (item: Item) => void;
  onDraft: ReportDraft;
  ref?: Ref<HTMLInputElement>;
};

/** The search box where the user picks the test or package for a client's new rate. */
export function ItemSearch({ find, isPriced, canAdd, onPick, onDraft, ref }: ItemSearchProps) {
  const codes = useTestCodeBox();
  const { text: typed } = codes;
  const [isOpen, setOpen] = useState(false);
  const query = typed.trim() === '' ? '' : typed;
  const { rows, highlighted, isMoved, move, point, best, refusal } = useSearchWithHighlight(query, find, {
    canPick: item => !isPriced(item),
    namesOf: itemNames,
  });
  const listId = useId();
  /** The text for which Enter was ignored. The user is asked before leaving without a rate for this item. */
  const [ignored, setIgnored] = useState('');
  useDraft(onDraft, ignored !== '' && ignored === typed);

  const lists = isOpen && rows !== null;
  const optionId = ({ kind, itemId }: Item) => `${listId}${kind}${itemId}`;
  const highlightedItem = rows?.[highlighted];

  /**
   * Set if Enter couldn't add the typed item. If the user doesn't notice this, they may type the item's rate into the search box.
   * So a number typed right after that is discarded.
   */
  const refused = useRef<{ note: string | null; at: number }>(null);
  function pick(item: Item) {
    refused.current = null;
    codes.found(typed);
    codes.empty();
    setOpen(false);
    onPick(item);
  }
  function pickBest([first]: readonly Item[]) {
    const isItem = isMoved || !isUnrelatedNumber(typed, first ? itemNames(first) : []);
    const before = isItem ? null : refused.current;
    if (highlightedItem && !before) return pick(highlightedItem);
    setOpen(false);
    refused.current = null;
    if (before) return codes.empty(before.note);
    const note = first ? `${first.shortCode || first.name} already has a rate. Change it in the list.` : null;
    refused.current = { note, at: performance.now() };
    codes.empty(note);
    if (!first) codes.miss(typed, noItemText(typed));
  }

  /** True if Enter was pressed before the search results arrived. The best match is then picked when the results arrive. */
  const [picksNext, setPicksNext] = useState(false);
  // Keys pressed after Enter are meant for the rate's field. They are ignored until the search has finished and that field
  // appears.
  useIgnorePressesWhile(picksNext);
  useEffect(() => {
    if (!picksNext || !rows) return;
    setPicksNext(false);
    pickBest(rows);
  });
  function pickWhenFound() {
    setPicksNext(true);
    // The error is ignored here, because it is already shown under the search box.
    best().catch(() => setPicksNext(false));
  }

  function type(text: string) {
    // If Enter couldn't add an item, a number typed right after that is taken for the item's rate. After a pause, it is taken for
    // the code of another item.
    if (typed === '' && refused.current && performance.now() - refused.current.at > LOOKS_UP_MS) refused.current = null;
    setPicksNext(false);
    codes.type(text);
    setOpen(true);
  }
  function act(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    if (query && leadsAlong(event)) {
      setOpen(true);
      move(event.key === 'ArrowDown' ? 1 : -1);
    } else if (event.key === 'Enter' && query && !canAdd) {
      setIgnored(typed);
      ignorePressAndTypingUntilNoticeClosed(event.nativeEvent);
    } else if (event.key === 'Enter') {
      if (query && rows) pickBest(rows);
      else if (query) pickWhenFound();
    } else if (event.key === 'Escape' && (typed !== '' || notice)) {
      setPicksNext(false);
      codes.dismiss();
    } else if (event.key === 'Escape' && isOpen) setOpen(false);
    else return;
    event.preventDefault();
  }

  const notice = codes.note ?? (codes.missing.length > 0 && noItemText(...codes.missing));
  const nothing = lists && rows.length === 0 ? 'No matching tests' : '';
  return (
    <div className="max-w-120" style={{ anchorName: anchorOf(listId) }}>
      <div className="relative">
        <span className="pointer-events-none absolute inset-y-0 left-2.5 grid place-items-center text-muted">
          <SearchIcon />
        </span>
        <SearchField
          ref={ref}
          label="Find a test or package"
          placeholder="Add a test or package by code or name"
          className="pl-8!"
          role="combobox"
          aria-autocomplete="list"
          aria-expanded={lists}
          aria-controls={lists ? listId : undefined}
          aria-activedescendant={lists && highlightedItem ? optionId(highlightedItem) : undefined}
          value={typed}
          readOnly={picksNext}
          onChange={event => type(event.target.value)}
          onCompositionStart={codes.compose}
          onFocus={() => setOpen(true)}
          onBlur={() => {
            setPicksNext(false);
            setOpen(false);
          }}
          onKeyDown={act}
        />
      </div>
      {isOpen && refusal && <Notice tone="problem">This lab’s tests can’t be read now.</Notice>}
      <p role="status" className="mt-1 text-small text-warn empty:absolute">
        {notice}
      </p>
      <NothingFoundStatus query={query} text={nothing} />
      {lists && (
        <FoundList id={listId} label="Found">
          {nothing && <p className="px-3 py-1.5 text-muted">{nothing}</p>}
          {rows.map((item, index) => (
            <SearchBoxOption
              key={optionId(item)}
              id={optionId(item)}
              highlighted={index === highlighted}
              disabled={isPriced(item) || !canAdd}
              className={classes('flex items-baseline gap-3', isPriced(item) && 'text-muted')}
              onPoint={() => point(index)}
              onPick={() => pick(item)}
            >
              <span className="w-20 shrink-0 font-mono text-small wrap-anywhere text-muted">{item.shortCode}</span>
              <span className="min-w-0 flex-1 wrap-anywhere">{item.name}</span>
              <span className="tabular-nums">{isPriced(item) ? 'Already priced' : formatRupees(item.pricePaise)}</span>
            </SearchBoxOption>
          ))}
        </FoundList>
      )}
    </div>
  );
}
