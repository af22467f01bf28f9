export function isObject(value: unknown): value is Readonly<Record<string, unknown>> {
  return typeof value === 'object' && value !== null;
}

/** Looks up a key that came from outside. Unlike `table[key]`, it finds no inherited properties such as "constructor". */
export function ownValue<Value>(table: Readonly<Record<string, Value>>, key: string): Value | undefined {
  return Object.hasOwn(table, key) ? table[key] : undefined;
}

export const namesById = (records: readonly { id: string; name: string }[] = []): ReadonlyMap<string, string> =>
  new Map(records.map(({ id, name }) => [id, name]));
