const FIELDS = 'input, textarea, select';

/** Scrolls as little as possible to show an element. If a text field has the focus, that field is kept in view too. */
export function bringIntoView(part: Element | null): void {
  part?.scrollIntoView({ block: 'nearest' });
  const { activeElement } = document;
  if (activeElement?.matches(FIELDS)) activeElement.scrollIntoView({ block: 'nearest' });
}
