/** What was put in and taken out of a list in a form, on what the server holds now: others may have changed it as well. */
export function ticksOnto(now: readonly string[], before: readonly string[], typed: readonly string[]): string[] {
  const emptied = before.filter(one => !typed.includes(one));
  const ticked = typed.filter(one => !before.includes(one));
  return [...new Set([...now.filter(one => !emptied.includes(one)), ...ticked])];
}
