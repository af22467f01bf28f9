type Coded = { shortCode: string };

/** The rows whose text holds what is typed: that very short code first, then those that begin with it, then the rest. */
export function bestMatches<Row extends Coded>(
  rows: readonly Row[],
  typed: string,
  textOf: (row: Row) => string,
  most: number,
): Row[] {
  const needle = typed.trim().toLowerCase();
  if (needle === '') return [];
  const rank = ({ shortCode }: Row) => {
    const code = shortCode.toLowerCase();
    return code === needle ? 0 : code.startsWith(needle) ? 1 : 2;
  };
  return rows
    .filter(row => textOf(row).toLowerCase().includes(needle))
    .sort((a, b) => rank(a) - rank(b) || a.shortCode.localeCompare(b.shortCode))
    .slice(0, most);
}
