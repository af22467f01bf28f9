/** Rows that share one group heading. A table without grouping has a single group, whose name is null. */
export type RowGroup<Row> = { name: string | null; rows: readonly Row[]; folded: boolean };

export type PageGroup<Row> = { group: RowGroup<Row>; rows: readonly Row[] };

/** Groups rows by name. The groups are in the order in which their names first occur in `rows`. */
export function groupRows<Row>(rows: readonly Row[], groupNamePerRow: readonly string[]): Map<string, Row[]> {
  const groups = new Map<string, Row[]>();
  rows.forEach((row, index) => {
    const name = groupNamePerRow[index] ?? '';
    const group = groups.get(name);
    if (group) group.push(row);
    else groups.set(name, [row]);
  });
  return groups;
}

/** The groups on one page of the table, with their rows on this page. Collapsed groups have only a heading. */
export function groupsOnPage<Row>(
  groups: readonly RowGroup<Row>[],
  page: number,
  lastPage: number,
  pageSize: number,
): PageGroup<Row>[] {
  const first = page * pageSize;
  const shown: PageGroup<Row>[] = [];
  let position = 0;
  for (const group of groups) {
    if (group.folded) {
      if (Math.min(Math.floor(position / pageSize), lastPage) === page) shown.push({ group, rows: [] });
      continue;
    }
    const rows = group.rows.slice(Math.max(0, first - position), Math.max(0, first + pageSize - position));
    if (rows.length > 0) shown.push({ group, rows });
    position += group.rows.length;
  }
  return shown;
}
