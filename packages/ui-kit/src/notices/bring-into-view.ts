const FIELDS = 'input, textarea, select';

/** Shows what a key or click led to, by the least movement; the field with the cursor stays in view. */
export function bringIntoView(part: Element | null): void {
  part?.scrollIntoView({ block: 'nearest' });
  const { activeElement } = document;
  if (activeElement?.matches(FIELDS)) activeElement.scrollIntoView({ block: 'nearest' });
}
