type Box = HTMLInputElement | HTMLTextAreaElement;

/**
 * Replaces invisible control characters in pasted text, since records with them are refused. One-line boxes get a space in place
 * of each, as for the tabs between spreadsheet cells. Boxes of several lines keep tabs, and get a line break for the others.
 */
export function replaceControlCharacters(box: Box): void {
  const clean =
    box instanceof HTMLTextAreaElement ? box.value.replaceAll(/[^\P{Cc}\n\t]/gu, '\n') : box.value.replaceAll(/\p{Cc}/gu, ' ');
  if (clean === box.value) return;
  const at = box.selectionStart;
  box.value = clean;
  box.setSelectionRange(at, at);
}
