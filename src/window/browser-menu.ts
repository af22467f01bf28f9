// Shows the browser's context menu only for text boxes and selected text. Elsewhere, its "Reload" could lose unsaved work.
export const TEXT_BOXES = 'textarea, input:not([type=checkbox], [type=radio], [type=file], [type=date], [type=month])';

export function limitBrowserMenuToText(): void {
  addEventListener('contextmenu', event => {
    const isInBox = event.target instanceof Element && event.target.matches(TEXT_BOXES);
    if (!isInBox && !isOnSelection(event)) event.preventDefault();
  });
}

function isOnSelection({ clientX: x, clientY: y }: MouseEvent): boolean {
  const selection = getSelection();
  if (!selection || selection.isCollapsed) return false;
  return [...selection.getRangeAt(0).getClientRects()].some(
    ({ left, right, top, bottom }) => x >= left && x <= right && y >= top && y <= bottom,
  );
}
