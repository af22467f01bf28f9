/*
 * Pairs a text box with a list of matching names. The caller owns the text, while this component
 * holds only whether the list is open and which index is highlighted. The focus stays in the box,
 * so all keys pass through `act`, which either uses up a key or leaves it to the browser and the
 * form. Names are filtered again on each render, so the list follows the text.
 */
import { isPartOfName } from '@orvane/domain';
import { classes, leadsAlong, physicalKeyOf, TextField, type TextFieldProps } from '@orvane/ui-kit';
import { type KeyboardEvent, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { anchorOf, FoundList } from './found-list.tsx';
import { SearchBoxOption } from './search-box-option.tsx';

type SuggestFieldProps = Omit<TextFieldProps, 'value' | 'onChange'> & {
  value: string;
  onChange: (text: string) => void;
  suggestions: readonly string[];
};

const SHOWN = 50;

/**
 * A name equal to the typed text is left out, so a name that was just taken isn't offered again.
 */
const matching = (suggestions: readonly string[], typed: string) =>
  suggestions.filter(name => name !== typed && isPartOfName(typed, [name])).slice(0, SHOWN);

/** Suggests known names but accepts any text. Enter keeps the typed text unless the user has selected a suggestion. */
export function SuggestField({ value, onChange, suggestions, className, onBlur, ...rest }: SuggestFieldProps) {
  const [isOpen, setOpen] = useState(false);
  /** The index of the highlighted suggestion, or -1 if none is highlighted. */
  const [at, setAt] = useState(-1);
  const listId = useId();
  const found = isOpen ? matching(suggestions, value) : [];
  // Undefined at -1, and also when the index is past the end of the matches. `act` relies on this
  // to tell whether Enter takes a name.
  const chosen = found[at];
  const optionId = (index: number) => `${listId}${index}`;

  function show(shown: boolean) {
    setOpen(shown);
    // The index belongs to the old matches. If it were kept while the user types on, Enter could
    // replace the text with a name the user never selected.
    setAt(-1);
  }
  function take(name: string) {
    onChange(name);
    show(false);
  }
  function act(event: KeyboardEvent) {
    // While an input method is composing a character, Enter and the arrows belong to it and not to
    // the list.
    if (event.nativeEvent.isComposing) return;
    const isHeld = event.ctrlKey || event.metaKey;
    if (leadsAlong(event)) {
      setOpen(true);
      // A closed list starts at index 0. With three matches, ArrowDown goes from -1 to 0 and stops
      // at 2, and ArrowUp from 0 returns to -1, the typed text. With no matches the upper limit is
      // itself -1.
      setAt(isOpen ? Math.max(-1, Math.min(at + (event.key === 'ArrowDown' ? 1 : -1), found.length - 1)) : 0);
    } else if (chosen !== undefined && (event.key === 'Enter' || (isHeld && physicalKeyOf(event) === 'KeyP'))) {
      // Ctrl+Enter and Ctrl+P choose the name and then also save the form. So the name must be put into the form at once.
      flushSync(() => take(chosen));
      // Skips `preventDefault` below, so that the shortcut keeps its further effect after the name
      // is taken.
      if (isHeld) return;
    } else if (event.key === 'Escape' && found.length > 0) show(false);
    else {
      // The list closes, but Enter keeps its normal effect in the form.
      if (event.key === 'Enter') show(false);
      return;
    }
    event.preventDefault();
  }

  return (
    <div className={className} style={{ anchorName: anchorOf(listId) }}>
      <TextField
        {...rest}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={found.length > 0}
        aria-controls={found.length > 0 ? listId : undefined}
        aria-activedescendant={chosen === undefined ? undefined : optionId(at)}
        value={value}
        onChange={event => {
          onChange(event.target.value);
          show(event.target.value !== '');
        }}
        onClick={() => show(true)}
        onBlur={event => {
          // Leaving the box keeps the typed text, even if a suggestion was highlighted.
          show(false);
          onBlur?.(event);
        }}
        onKeyDown={act}
      />
      {found.length > 0 && (
        <FoundList id={listId} label="Suggestions">
          {found.map((name, index) => (
            <SearchBoxOption
              key={name}
              id={optionId(index)}
              highlighted={index === at}
              className={classes('wrap-anywhere', index !== at && 'hover:bg-hover')}
              onPick={() => take(name)}
            >
              {name}
            </SearchBoxOption>
          ))}
        </FoundList>
      )}
    </div>
  );
}
