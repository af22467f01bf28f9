/** Whether loosely typed input has fields to look at; each field is still of any kind. */
export function isObject(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null;
}

/** What a table of words holds under a key from outside; "constructor" names no entry of it. */
export function ownValue<Value>(table: Readonly<Record<string, Value>>, key: string): Value | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

/** What to call each record; none where the list isn't there. */
export const namesById = (records: readonly { id: string; name: string }[] = []): ReadonlyMap<string, string> =>
  new Map(records.map(({ id, name }) => [id, name]));
