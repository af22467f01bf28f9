type Box = HTMLInputElement | HTMLTextAreaElement;

/**
 * Pasted text brings characters along that nobody sees and no record takes: the tabs of a spreadsheet's cells, which only boxes
 * of several lines keep, and the line breaks of a word processor.
 */
export function replaceUnseen(box: Box): void {
  const clean =
    box instanceof HTMLTextAreaElement ? box.value.replaceAll(/[^\P{Cc}\n\t]/gu, '\n') : box.value.replaceAll(/\p{Cc}/gu, ' ');
  if (clean === box.value) return;
  const at = box.selectionStart;
  box.value = clean;
  box.setSelectionRange(at, at);
}
