/** Adds the keyboard shortcut to a control's label: "Save (Ctrl + S)". */
export function keyHint(label: string, keys: string): string {
  const parts = keys
    .split('+')
    .map(part => part.trim())
    .filter(part => part !== '');
  return `${label} (${parts.join(' + ')})`;
}
