/** The text within `max` UTF-16 units: a longer one is cut at a whole character and ends in "…". */
export function fitText(text: string, max: number): string {
  if (text.length <= max) return text;
  const cut = text.slice(0, max - 1);
  // A high surrogate at the end has lost the half that made it a character.
  return `${/[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut}…`;
}
