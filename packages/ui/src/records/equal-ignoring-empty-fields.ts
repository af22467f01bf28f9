/**
 * Whether two values have the same content. The order of keys is ignored. A missing field, null and an empty list count as equal.
 */
export const equalIgnoringEmptyFields = (a: unknown, b: unknown): boolean => canon(a) === canon(b);

/** Whether a saved record contains all values of a request. If it does, the request succeeded, even if its response was lost. */
export const containsSentValues = (record: object, sent: object): boolean =>
  equalIgnoringEmptyFields({ ...record, ...sent }, record);

const canon = (value: unknown): string =>
  JSON.stringify(value, (_, held: unknown) => {
    if (typeof held !== 'object' || held === null || Array.isArray(held)) return held;
    const fields = Object.entries(held).filter(([, field]) => !isEmpty(field));
    return Object.fromEntries(fields.sort(([a], [b]) => (a < b ? -1 : 1)));
  });

const isEmpty = (field: unknown) => field === null || field === undefined || (Array.isArray(field) && field.length === 0);
