import { classes, TextField } from '@orvane/ui-kit';
import { type CompositionEventHandler, type KeyboardEvent, type ReactNode, type Ref, useId, useRef, useState } from 'react';
import { anchorOf, FoundList } from '../look/found-list.tsx';
import { SearchBoxOption } from '../look/search-box-option.tsx';

export type OfferedTest = { id: string; shortCode: string; name: string };

type TestBoxProps<Row extends OfferedTest> = {
  label: string;
  placeholder: string;
  typed: string;
  onType: (text: string) => void;
  /** Called when the user starts to compose a word with an input method (IME). */
  onCompose: CompositionEventHandler<HTMLInputElement>;
  /** The tests that match the typed text. */
  matches: readonly Row[];
  onPick: (row: Row) => void;
  /** Called on Enter with the highlighted test, or with undefined if no test was found. */
  onEnter: (row: Row | undefined) => void;
  /** Called when the user presses Backspace in an empty box. Extra presses just after deleting the text don't count. */
  onBackspace?: () => void;
  /** Returns what is shown at the end of a test's row. */
  asideOf?: (row: Row) => ReactNode;
  isMuted?: (row: Row) => boolean;
  ref?: Ref<HTMLInputElement>;
};

/**
 * After deleting text, users often press Backspace too many times. These extra presses do nothing, so that they can't remove a
 * chosen test. A press counts as extra if it comes within this many milliseconds of the last press that deleted text or was
 * itself extra.
 */
const RUN_MS = 500;

/**
 * A search box for tests, with a list of the found tests below it. Pressing Enter in the box doesn't submit the surrounding form.
 */
export function TestBox<Row extends OfferedTest>(props: TestBoxProps<Row>) {
  const { label, placeholder, typed, onType, onCompose, matches, onPick, onEnter, onBackspace, asideOf, isMuted, ref } = props;
  const [moved, setMoved] = useState(0);
  const [hasFocus, setHasFocus] = useState(false);
  const listId = useId();
  const active = Math.min(moved, matches.length - 1);
  const lists = hasFocus && matches.length > 0;
  const optionId = (row: Row) => `${listId}${row.id}`;
  const activeRow = matches[active];

  function type(text: string) {
    setMoved(0);
    setHasFocus(true);
    onType(text);
  }
  const deletedAt = useRef(Number.NEGATIVE_INFINITY);
  /**
   * Whether a Backspace press is part of deleting typed text. This includes quick presses after the last letter is gone. They
   * must not call `onBackspace`, which could remove a chosen test.
   */
  function isDeleting({ timeStamp }: KeyboardEvent): boolean {
    const isIt = typed !== '' || timeStamp - deletedAt.current < RUN_MS;
    if (isIt) deletedAt.current = timeStamp;
    return isIt;
  }
  function act(event: KeyboardEvent) {
    if (event.nativeEvent.isComposing) return;
    const { length } = matches;
    if (event.key === 'ArrowDown' && length > 0) setMoved((active + 1) % length);
    else if (event.key === 'ArrowUp' && length > 0) setMoved((active + length - 1) % length);
    else if (event.key === 'Enter') {
      setMoved(0);
      onEnter(activeRow);
    } else if (event.key === 'Escape' && typed !== '') type('');
    // Holding Backspace down only deletes text. It doesn't call `onBackspace` when the box becomes empty.
    else if (event.key === 'Backspace' && !isDeleting(event) && onBackspace && !event.repeat) onBackspace();
    else return;
    event.preventDefault();
  }

  return (
    // The smaller placeholder fits into narrow boxes too.
    <div style={{ anchorName: anchorOf(listId) }} className="**:placeholder:text-small">
      <TextField
        ref={ref}
        label={label}
        placeholder={placeholder}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={lists}
        aria-controls={lists ? listId : undefined}
        aria-activedescendant={lists && activeRow ? optionId(activeRow) : undefined}
        value={typed}
        onChange={event => type(event.target.value)}
        onCompositionStart={onCompose}
        onFocus={() => setHasFocus(true)}
        onBlur={() => setHasFocus(false)}
        onKeyDown={act}
      />
      {lists && (
        <FoundList id={listId} label="Matching tests">
          {matches.map((row, index) => (
            <SearchBoxOption
              key={row.id}
              id={optionId(row)}
              highlighted={index === active}
              className={classes('flex items-baseline gap-3', isMuted?.(row) && 'text-muted')}
              onPoint={() => setMoved(index)}
              onPick={() => {
                setMoved(0);
                onPick(row);
              }}
            >
              <span className="w-20 shrink-0 font-mono font-semibold wrap-anywhere">{row.shortCode}</span>
              <span className="min-w-0 flex-1 wrap-anywhere">{row.name}</span>
              {asideOf?.(row)}
            </SearchBoxOption>
          ))}
        </FoundList>
      )}
    </div>
  );
}
