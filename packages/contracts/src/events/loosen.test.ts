import { describe, expect, test } from 'vitest';
import { z } from 'zod';
import { loosen } from './loosen.ts';

const strict = z.strictObject({ a: z.int().min(1) });
const known = { a: 1 };
const newer = { a: 1, b: 2 };

describe('a loosened schema drops unknown keys', () => {
  test.each<[string, z.ZodType, unknown, unknown]>([
    ['of a record', strict, newer, known],
    ['that an open record kept', z.looseObject(strict.shape), newer, known],
    ['that a record held to a schema', strict.catchall(z.string()), newer, known],
    ['in a field', z.strictObject({ inner: strict }), { inner: newer, c: 3 }, { inner: known }],
    ['in a list', z.array(strict), [newer], [known]],
    ['in an optional record', z.strictObject({ inner: strict.optional() }), { inner: newer }, { inner: known }],
    ['in a nullable record', strict.nullable(), newer, known],
    ['in a defaulted record', strict.default({ a: 5 }), newer, known],
    ['in a record with a fallback', strict.catch({ a: 5 }), newer, known],
    ['in a read-only record', strict.readonly(), newer, known],
    ['in any alternative', z.union([z.string(), strict]), newer, known],
    ['in a map of records', z.record(z.string(), strict), { x: newer }, { x: known }],
    ['in a tuple and its rest', z.tuple([strict], strict), [newer, newer], [known, known]],
    ['in both sides of an intersection', z.intersection(strict, strict), newer, known],
    ['before and after a step', strict.pipe(strict), newer, known],
    ['before a transform', strict.transform(({ a }) => a), newer, 1],
  ])('%s', (_, schema, value, read) => {
    expect(loosen(schema).parse(value)).toEqual(read);
  });

  test('in a discriminated union, which still checks its discriminator', () => {
    const schema = z.discriminatedUnion('kind', [
      z.strictObject({ kind: z.literal('x'), a: z.int() }),
      z.strictObject({ kind: z.literal('y') }),
    ]);
    const loose = loosen(schema);
    expect(loose.parse({ kind: 'y', a: 1 })).toEqual({ kind: 'y' });
    expect(loose.safeParse({ kind: 'z' }).error?.issues[0]?.code).toBe('invalid_union');
  });

  test('in a recursive schema, even if the strict schema was used before', () => {
    type Tree = { a: number; branches: Tree[] };
    const tree: z.ZodType<Tree> = z.lazy(() => z.strictObject({ a: z.int().min(1), branches: z.array(tree) }));
    tree.parse({ a: 1, branches: [] });
    const loose = loosen(tree);
    expect(loose.parse({ a: 1, branches: [{ a: 2, b: 3, branches: [] }] })).toEqual({ a: 1, branches: [{ a: 2, branches: [] }] });
    expect(loose.safeParse({ a: 1, branches: [{ a: 0, branches: [] }] }).success).toBe(false);
  });
});

test('all checks still apply, and the original schema stays strict', () => {
  const ordered = z.strictObject({ low: z.int(), high: z.int() }).refine(range => range.low <= range.high, 'low is above high');
  const loose = loosen(ordered);
  expect(loose.safeParse({ low: 2, high: 1, b: 0 }).error?.issues[0]?.message).toBe('low is above high');
  expect(loose.safeParse({ low: 1 }).success).toBe(false);
  expect(ordered.safeParse({ low: 1, high: 2, b: 0 }).success).toBe(false);
});

test('default values are created anew for each parsed value', () => {
  const schema = loosen(z.object({ done: z.array(z.string()).default(() => []) }));
  schema.parse({}).done.push('changed by a reader');
  expect(schema.parse({}).done).toEqual([]);
});
