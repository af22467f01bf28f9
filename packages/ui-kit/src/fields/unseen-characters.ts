type Box = HTMLInputElement | HTMLTextAreaElement;

/**
 * Replaces invisible control characters in pasted text, since the back end refuses records that contain them. In a one-line box,
 * each becomes a space. In a box of several lines, tabs stay and the other control characters become line breaks.
 */
export function replaceControlCharacters(box: Box): void {
  const clean =
    box instanceof HTMLTextAreaElement ? box.value.replaceAll(/[^\P{Cc}\n\t]/gu, '\n') : box.value.replaceAll(/\p{Cc}/gu, ' ');
  if (clean === box.value) return;
  const at = box.selectionStart;
  box.value = clean;
  box.setSelectionRange(at, at);
}
