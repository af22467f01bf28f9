/** A name longer than this may be too long for a row. */
const MAX_SHORT_NAME = 20;

/** Matches the last word of a name with the space before it, unless the word would fill most of the row. */
const LAST_WORD = /\s\S{1,13}$/u;

/**
 * A patient's name in a list. All rows have the same height, so a long name can't wrap. Its last word is always shown, because only
 * this word tells some patients apart, such as the twins "Baby of Fathima Suhara Abdul Kareem 1" and "… 2".
 */
export function NameInRow({ name }: { name: string }) {
  const end = name.length > MAX_SHORT_NAME ? name.search(LAST_WORD) : -1;
  if (end <= 0) return name;
  return (
    <span className="flex">
      <span className="min-w-0 truncate">{name.slice(0, end)}</span>
      <span className="shrink-0 whitespace-pre">{name.slice(end)}</span>
    </span>
  );
}
