/** Shortens a text to at most `max` UTF-16 units. A text that is too long is cut after a whole character and ends in "…". */
export function fitText(text: string, max: number): string {
  if (text.length <= max) return text;
  const cut = text.slice(0, max - 1);
  // The cut may have split a surrogate pair. Its first half alone is no character, so it is removed.
  return `${/[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut}…`;
}
