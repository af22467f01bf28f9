import { isOneOfNames, sortExactNamesFirst } from '@orvane/domain';
import {
  allowTypingAfterNothingOpened,
  classes,
  ignoreTypingAfterNothingOpened,
  LOOKS_UP_MS,
  NothingFoundStatus,
  READS_MS,
  SECTION_TITLE,
  SearchField,
  useIgnorePressesWhile,
} from '@orvane/ui-kit';
import { type FocusEvent, useEffect, useId, useRef, useState } from 'react';
import { isFindKey } from '../../keys/window-keys.ts';
import { SearchIcon } from '../../look/action-icons.tsx';
import { SearchBoxOption } from '../../look/search-box-option.tsx';
import type { MenuGroup } from '../../menu/menu.ts';
import type { ShellLink } from '../../menu/shell-link.ts';
import { searchText } from '../../patients/search-text.ts';
import { useArrowPressCounter } from '../../reading/use-arrow-press-counter.ts';
import { type Choice, choiceSections, explainMissing, explainSeveralMatches } from './top-search-choices.ts';
import { placeholderText } from './top-search-words.ts';
import { type PeopleSearch, usePatientAndInvoiceSearch } from './use-patient-and-invoice-search.ts';

type TopSearchProps = PeopleSearch & {
  groups: readonly MenuGroup[];
  onChoose: ShellLink['openTarget'];
  onOpenEntry: ShellLink['openEntry'];
};

/** The search box at the top of the window. It finds patients, invoices, and pages by their names or keywords. */
export function TopSearch({ groups, onChoose, onOpenEntry, ...people }: TopSearchProps) {
  const [typed, setTyped] = useState('');
  const [open, setOpen] = useState(false);
  const [lastKey, setLastKey] = useState<string>();
  /** Whether the user has pressed ↑ or ↓ to highlight another search result since they last typed. */
  const [isMoved, setMoved] = useState(false);
  const { box, noteOrigin, leave } = useFindKey();
  const listId = useId();

  const query = searchText(typed);
  const found = usePatientAndInvoiceSearch(query, people);
  const results = typeof found === 'string' ? null : found;
  const sections = choiceSections(query, results, groups, {
    openTarget: onChoose,
    openEntry: onOpenEntry,
  });
  const choices = sections.flatMap(section => section.choices);

  const earlySteps = useArrowPressCounter(query);
  const [closest] = sortExactNamesFirst(choices, query, ({ names }) => names);
  const leadsTo = closest && !isMoved && isOneOfNames(query, closest.names) ? closest.key : lastKey;
  const from = choices.findIndex(({ key }) => key === leadsTo);
  const highlighted = choices[earlySteps.lead(choices.length, Math.max(0, from))];
  if (highlighted) {
    // Remembers the highlighted result, so that it stays highlighted if new results appear above it.
    if (highlighted.key !== lastKey) setLastKey(highlighted.key);
    earlySteps.forget();
  }

  /** Why Enter opens nothing until the user presses ↑ or ↓. Otherwise null. */
  const severalText = !isMoved && results && highlighted ? explainSeveralMatches(query, results, highlighted) : null;
  const missingText = results && explainMissing(query, results, sections);
  const lists = open && choices.length > 0;
  const problem = open && choices.length === 0 && nothingText(query, found, people.canPatients || people.canPatientInvoices);
  const optionId = (choice: Choice) => `${listId}${choice.key}`;

  function choose(choice: Choice) {
    leave();
    choice.open();
  }
  function chooseUnlessSeveral(choice: Choice) {
    if (!severalText) return choose(choice);
    ignoreTypingAfterNothingOpened(READS_MS);
  }
  // True if Enter was pressed while the search was running. The highlighted result then opens after the search.
  const [isEntered, setEntered] = useState(false);
  /** Whether the user has pressed Enter since they last typed. */
  const [isEnterPressed, setEnterPressed] = useState(false);
  // Keys pressed after Enter are meant for the page that will open after the search, so the current page ignores them.
  useIgnorePressesWhile(isEntered);
  useEffect(() => {
    if (!isEntered || found === 'waiting') return;
    setEntered(false);
    if (lists && highlighted) chooseUnlessSeveral(highlighted);
  });
  function actEarly(key: string): boolean {
    if (key === 'Enter') setEntered(true);
    else if (key === 'ArrowDown' || key === 'ArrowUp') {
      setMoved(true);
      earlySteps.take(key === 'ArrowDown' ? 1 : -1);
    } else return false;
    return true;
  }
  function move(by: 1 | -1) {
    setMoved(true);
    allowTypingAfterNothingOpened();
    const next = highlighted && choices[choices.indexOf(highlighted) + by];
    if (next) setLastKey(next.key);
  }
  function act(key: string): boolean {
    if (key === 'Enter') setEnterPressed(true);
    if (key === 'Escape') {
      leave();
      // The page may still show the previous patient, but the next keys may be meant for the patient who wasn't found. Without
      // Enter, the user has only looked for that patient, and goes on with the page.
      if (isEnterPressed && (problem || severalText || isEntered)) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
    } else if (!highlighted) return found === 'waiting' && !isEntered && actEarly(key);
    else if (key === 'ArrowUp') move(-1);
    else if (key === 'ArrowDown') {
      setOpen(true);
      move(1);
    } else if (key === 'Enter' && lists) {
      // While the search is still running, a better result may follow. Enter then only opens an exact match, or a result that the
      // user selected.
      const isMeant = found !== 'waiting' || isMoved || isOneOfNames(query, highlighted.names);
      if (isMeant) chooseUnlessSeveral(highlighted);
      else setEntered(true);
    } else return false;
    return true;
  }
  return (
    <div className="relative z-20 ml-auto max-w-84 grow basis-32">
      {/* Covers the page after Enter, until something opens. The first click then only closes the list of results, because it may
          be meant for the record that the user has searched for. */}
      {open && isEnterPressed && query !== '' && (
        <div aria-hidden="true" className={classes('fixed inset-0 -z-1', !isEntered && 'bg-rail/20')} />
      )}
      <span aria-hidden="true" className="pointer-events-none absolute inset-y-0 left-2.5 grid place-items-center text-muted">
        <SearchIcon />
      </span>
      <SearchField
        ref={box}
        role="combobox"
        aria-expanded={lists}
        aria-controls={lists ? listId : undefined}
        aria-activedescendant={lists && highlighted ? optionId(highlighted) : undefined}
        label={people.canPatients || people.canPatientInvoices ? 'Find a patient or invoice' : 'Find a screen or setting'}
        placeholder={placeholderText(people.canPatients, people.canPatientInvoices)}
        title="Ctrl+K"
        tone="recessed"
        className="pl-8 text-ellipsis"
        value={typed}
        readOnly={isEntered}
        onChange={event => {
          setTyped(event.target.value);
          if (searchText(event.target.value) !== query) setMoved(false);
          setOpen(true);
          setEntered(false);
          setEnterPressed(false);
        }}
        onFocus={event => {
          noteOrigin(event);
          setOpen(true);
        }}
        onBlur={() => {
          setOpen(false);
          setEntered(false);
          setEnterPressed(false);
        }}
        onKeyDown={event => {
          // Without `preventDefault`, Esc would clear the box, and also close whatever is open on the page.
          if (!event.nativeEvent.isComposing && act(event.key)) event.preventDefault();
        }}
      />
      <NothingFoundStatus query={query} text={problem ? `${problem} ${missingText ?? ''}` : ''} />
      {problem && (
        <p className={classes(PANEL, 'px-3 py-2.5 text-small wrap-anywhere text-muted')}>
          {problem}
          {missingText && ` ${missingText}`}
        </p>
      )}
      {lists && (
        <div className={PANEL}>
          {severalText && (
            <p role="status" className="border-b px-3 py-2 text-small text-muted">
              {severalText}
            </p>
          )}
          <div role="listbox" id={listId} aria-label="Search results">
            {sections.map(({ title, choices }) => (
              <div key={title} role="group" aria-label={title} className="py-1">
                <div aria-hidden="true" className={classes(SECTION_TITLE, 'px-3 py-1')}>
                  {title}
                </div>
                {choices.map(choice => (
                  <Option
                    key={choice.key}
                    id={optionId(choice)}
                    choice={choice}
                    highlighted={choice === highlighted}
                    onChoose={() => choose(choice)}
                  />
                ))}
              </div>
            ))}
          </div>
          {missingText && <p className="sticky bottom-0 border-t bg-paper px-3 py-2 text-small text-muted">{missingText}</p>}
          {found === 'failed' && (
            <p role="status" className="border-t px-3 py-2 text-small text-warn">
              Patients and invoices could not be read. Try again.
            </p>
          )}
        </div>
      )}
    </div>
  );
}

const PANEL =
  'absolute top-full right-0 z-20 mt-1 max-h-[70vh] w-120 max-w-[calc(100vw-6rem)] scroll-pb-10 overflow-y-auto rounded-field border border-edge bg-paper shadow-over';

/**
 * Returns the message if the search failed or found nothing. Null if the search is still running, or if the typed text is empty
 * or too short to search.
 */
function nothingText(
  query: string,
  found: ReturnType<typeof usePatientAndInvoiceSearch>,
  searchesPeople: boolean,
): string | null {
  if (found === 'failed') return 'The search could not be read. Try again.';
  if (found === 'waiting' || query === '' || (found === null && searchesPeople)) return null;
  return `Nothing matches “${query}”.`;
}

type OptionProps = { id: string; choice: Choice; highlighted: boolean; onChoose: () => void };

function Option({ id, choice: { parts }, highlighted, onChoose }: OptionProps) {
  const [name, ...others] = parts;
  return (
    <SearchBoxOption
      id={id}
      highlighted={highlighted}
      label={parts.join(' · ')}
      className={classes('text-body wrap-anywhere', highlighted ? 'font-semibold' : 'hover:bg-hover')}
      onPick={onChoose}
    >
      <span className="font-bold">{name}</span>
      {others.length > 0 && <span className="text-muted"> · {others.join(' · ')}</span>}
    </SearchBoxOption>
  );
}

/** Moves the focus to the search box on Ctrl+K, and back to the page when the user leaves the box. */
function useFindKey() {
  const box = useRef<HTMLInputElement>(null);
  const cameFrom = useRef<Element>(null);
  useEffect(() => {
    function find(event: KeyboardEvent) {
      if (!isFindKey(event)) return;
      event.preventDefault();
      box.current?.focus();
      box.current?.select();
    }
    window.addEventListener('keydown', find);
    return () => window.removeEventListener('keydown', find);
  }, []);
  function noteOrigin({ relatedTarget }: FocusEvent) {
    // When the user returns to the window while the search box has the focus, `relatedTarget` is null. `cameFrom` then keeps its
    // element, so that `leave` can still return the focus there.
    if (relatedTarget) cameFrom.current = relatedTarget.closest('main') ? relatedTarget : null;
  }
  function leave() {
    box.current?.blur();
    const place = cameFrom.current?.isConnected ? cameFrom.current : document.querySelector('main');
    if (place instanceof HTMLElement) place.focus();
    cameFrom.current = null;
  }
  return { box, noteOrigin, leave };
}
