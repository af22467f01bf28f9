import type { FoundItem } from '@orvane/application';
import { isOnlyInsideWords, isUnrelatedNumber, type Names, sortExactNamesFirst } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { classes, ignorePressAndTypingUntilNoticeClosed, leadsAlong, Notice, SearchField, useLatest } from '@orvane/ui-kit';
import { type KeyboardEvent, type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { type Say, useAnnounceMatch } from '../../reading/screen-reader-status.tsx';
import { useSearchWithHighlight } from '../../reading/use-search-with-highlight.ts';
import { noItemText, useTestCodeBox } from '../../reading/use-test-code-box.ts';
import { problemOf } from '../../words/desk-problems.ts';
import { formatRupees } from '../../words/money-text.ts';
import { NOT_ALL_MATCHES } from '../../words/more-matches.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { itemText, lineKey } from './counter-lines.ts';
import { ItemLines, type ItemLinesProps } from './item-lines.tsx';

const SHOWN_SUGGESTIONS = 8;

const ITEM_PROBLEMS: RefusalWords = {
  NO_CATALOG: 'This computer has no tests yet. Wait for it to sync, or ask the admin to set up the catalog.',
  FORBIDDEN: 'You don’t have permission to make invoices. Ask your administrator.',
};

type ItemEntryProps = ItemLinesProps & {
  api: Pick<Bridge, 'findItems'>;
  /** Each change of this number moves the focus to the search box. */
  focusSignal: number;
  onAdd: (item: FoundItem) => void;
  /** Called when a lookup of a test starts. Saving must wait for the promise `lookUp`. */
  onLookUp: (lookUp: Promise<unknown>) => void;
  /** Whether the user has already tried to save the invoice, but a lookup is still running. */
  isSaveWaiting: () => boolean;
  /**
   * This component sets the ref to a function that the parent must call before saving. The function warns once about a typed test
   * that wasn't added. If it returns true, don't save.
   */
  missingRef?: Ref<() => boolean>;
  /** Announces to screen readers which item Enter would add. */
  say: Say;
  placeholder?: string | undefined;
};

const namesOf = ({ shortCode, name, matchedAlias }: FoundItem): Names => [shortCode, name, matchedAlias];

/** The search box that adds tests and packages to an invoice. Each is typed by code or name and added by Enter. */
export function ItemEntry(props: ItemEntryProps) {
  const { api, lines, focusSignal, onAdd, onRemove, onLookUp, isSaveWaiting, missingRef, say } = props;
  const { placeholder = 'Code or name, then Enter' } = props;
  const [hasFocus, setHasFocus] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const latestLines = useLatest(lines);
  const codes = useTestCodeBox();
  const { text: typed } = codes;
  const box = useRef<HTMLInputElement>(null);
  const query = typed.trim();
  const matches = useSearchWithHighlight(query, async query => sortExactNamesFirst(await api.findItems(query), query, namesOf), {
    limit: SHOWN_SUGGESTIONS,
    isMeant: (item, query) => !isUnrelatedNumber(query, namesOf(item)) && !isOnlyInsideWords(query, namesOf(item)),
  });
  const { rows, shown, highlighted, move, best, refusal } = matches;
  const none = rows && rows.length > 0 ? similarItemsText(query) : '';
  useAnnounceMatch({ query, matches, nameOf: suggestionText, hasFocus, say, none });

  const firstSignal = useRef(focusSignal);
  // The user may already be typing a test's code, so a layout effect moves the focus at once. Otherwise the first letters would
  // be lost, and the rest might match another test.
  useLayoutEffect(() => {
    if (focusSignal !== firstSignal.current) box.current?.focus();
  }, [focusSignal]);

  useImperativeHandle(missingRef, () => () => {
    const isThere = (text: string) => latestLines.current.some(({ item }) => item.shortCode.toLowerCase() === text.toLowerCase());
    if (!codes.stopsSave({ place: 'on the invoice', save: 'Ctrl+Enter', isThere })) return false;
    setProblem(null);
    box.current?.focus();
    return true;
  });

  function add(item: FoundItem) {
    const isOn = latestLines.current.some(line => lineKey(line.item) === lineKey(item));
    codes.found(typed);
    setProblem(isOn ? `${item.shortCode} is already on this invoice.` : null);
    if (!isOn) onAdd(item);
  }
  function choose(item: FoundItem) {
    codes.empty();
    add(item);
    box.current?.focus();
  }

  /** Starts the search for the typed code, then clears the box. The user can type the next code while the search is running. */
  async function lookUp() {
    const looking = best();
    codes.empty();
    try {
      const found = await looking;
      if (found) add(found);
      else codes.miss(typed, noItemText(query));
    } catch (error) {
      codes.miss(typed, problemOf(error, ITEM_PROBLEMS));
    }
  }

  function act(event: KeyboardEvent) {
    const { key, ctrlKey, metaKey, shiftKey, nativeEvent } = event;
    if (nativeEvent.isComposing) return;
    const isStep = leadsAlong(event) && query !== '';
    const isDismissal = key === 'Escape' && (typed !== '' || codes.problem !== null);
    // Users who believe that the invoice is saved press these keys to open the next one. They would then add its tests here.
    if ((isStep || isDismissal) && (isSaveWaiting() || codes.isWarningUnseen()))
      ignorePressAndTypingUntilNoticeClosed(nativeEvent);
    else if (isStep) move(key === 'ArrowDown' ? 1 : -1);
    else if (isDismissal) dismiss();
    else if (key === 'Enter' && !ctrlKey && !metaKey) {
      if (query) addBest();
    }
    // Tab adds the typed test. After an unknown code (`isGivenBack`), Tab leaves the box instead. Otherwise the user could never
    // get out by Tab.
    else if (key === 'Tab' && !shiftKey && query && !codes.isGivenBack) addBest();
    else return;
    event.preventDefault();
  }
  function dismiss() {
    if (typed || !problem) codes.dismiss();
    setProblem(null);
  }
  function addBest() {
    if (!rows) return onLookUp(lookUp());
    const item = rows[highlighted];
    if (item) return choose(item);
    codes.empty();
    codes.miss(typed, noItemText(query));
  }

  const refused = refusal?.query === query ? problemOf(refusal.error, ITEM_PROBLEMS) : null;
  const notice = problem ?? codes.problem ?? refused;
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-2">
      <div className="relative flex items-center gap-2">
        <span aria-hidden="true" className="w-14 shrink-0 text-small font-semibold text-muted @max-3xl:hidden">
          Add test
        </span>
        <SearchField
          ref={box}
          size="md"
          label="Add a test or package"
          placeholder={placeholder}
          value={typed}
          onChange={event => {
            codes.type(event.target.value);
            setProblem(null);
            setHasFocus(true);
          }}
          onCompositionStart={codes.compose}
          onFocus={() => setHasFocus(true)}
          onBlur={() => setHasFocus(false)}
          onKeyDown={act}
          className="@max-3xl:placeholder:text-fine"
        />
        {hasFocus && shown && shown.rows.length > 0 && <Suggestions {...shown} highlighted={highlighted} onChoose={choose} />}
      </div>
      {notice && <Notice tone="problem">{notice}</Notice>}
      <ItemLines
        {...props}
        onRemove={key => {
          onRemove(key);
          box.current?.focus();
        }}
      />
    </div>
  );
}

/** The heading of the search results if Enter would add none of them. */
const similarItemsText = (query: string) => `No test or package matches “${query}” exactly. ↓ to pick a similar one.`;

type SuggestionsProps = {
  query: string;
  rows: readonly FoundItem[];
  hasMore: boolean;
  highlighted: number;
  onChoose: (item: FoundItem) => void;
};

function Suggestions({ query, rows, hasMore, highlighted, onChoose }: SuggestionsProps) {
  return (
    <div
      role="group"
      aria-label="Suggestions"
      className="absolute inset-x-0 top-full z-10 mt-1 max-h-[50vh] overflow-y-auto rounded-field border border-edge bg-paper shadow-over"
    >
      {highlighted === -1 && (
        <p className="border-b px-3 py-1.5 text-small wrap-anywhere text-muted">{similarItemsText(query)}</p>
      )}
      <ul aria-label="Matching tests and packages">
        {rows.map((item, index) => (
          <Suggestion key={lineKey(item)} item={item} highlighted={index === highlighted} onChoose={() => onChoose(item)} />
        ))}
      </ul>
      {hasMore && <p className="border-t px-3 py-1.5 text-small text-muted">{NOT_ALL_MATCHES}</p>}
    </div>
  );
}

const suggestionText = (item: FoundItem) => `${itemText(item)} · ${formatRupees(item.pricePaise)}`;

type SuggestionProps = { item: FoundItem; highlighted: boolean; onChoose: () => void };

function Suggestion({ item, highlighted, onChoose }: SuggestionProps) {
  const name = `${item.name}${item.kind === 'package' ? ' · package' : ''}`;
  const price = formatRupees(item.pricePaise);
  return (
    <li>
      <button
        type="button"
        // Tab skips the suggestions, because the focus should stay in the search box.
        tabIndex={-1}
        onMouseDown={event => event.preventDefault()}
        aria-current={highlighted || undefined}
        aria-label={suggestionText(item)}
        onClick={onChoose}
        className={classes(
          'flex w-full items-baseline gap-3 px-3 py-1.5 text-start',
          highlighted ? 'bg-accent-tint' : 'hover:bg-hover',
        )}
      >
        <span className="w-16 shrink-0 font-mono font-semibold wrap-anywhere">{item.shortCode}</span>
        <span className="min-w-0 flex-1 wrap-anywhere">
          {name}
          {item.matchedAlias && <span className="block text-small text-muted">Also called {item.matchedAlias}</span>}
        </span>
        <span className="font-mono whitespace-nowrap tabular-nums">{price}</span>
      </button>
    </li>
  );
}
