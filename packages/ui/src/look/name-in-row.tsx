/** A name longer than this may be too long for a row. */
const MAX_SHORT_NAME = 20;

/** Matches the last word of a name, unless the word is very long. Matches short last words together, such as "(1st twin)". */
const LAST_WORDS = /\s(?:\S{1,13}|.{1,10})$/u;

/**
 * A patient's name in a list. All rows have the same height, so a long name can't wrap. Its end is always shown, because only the
 * end tells some patients apart, such as the twins "Baby of Fathima Suhara Abdul Kareem 1" and "… 2".
 */
export function NameInRow({ name }: { name: string }) {
  const end = name.length > MAX_SHORT_NAME ? name.search(LAST_WORDS) : -1;
  if (end <= 0) return name;
  return (
    <span className="flex">
      <span className="min-w-0 truncate">{name.slice(0, end)}</span>
      <span className="shrink-0 whitespace-pre">{name.slice(end)}</span>
    </span>
  );
}
