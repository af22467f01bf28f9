import { expect, test } from 'vitest';
import { z } from 'zod';
import * as contracts from './index.ts';

/** The schema and all that it is made of. */
function* parts(value: unknown, seen = new Set<unknown>()): Generator<z.core.$ZodType> {
  if (typeof value !== 'object' || value === null || seen.has(value)) return;
  seen.add(value);
  if (!(value instanceof z.core.$ZodType)) {
    for (const member of Object.values(value)) yield* parts(member, seen);
    return;
  }
  yield value;
  yield* parts({ ...value._zod.def, checks: undefined }, seen);
}

test('the lengths of texts count UTF-16 code units, which the length checks of zod do not', () => {
  const faulty = Object.entries(contracts).flatMap(([name, exported]) =>
    [...parts(exported)]
      .filter(part => part instanceof z.core.$ZodString)
      .flatMap(text => text._zod.def.checks ?? [])
      .map(check => check._zod.def)
      .filter(
        check => check.check === 'max_length' || (check.check === 'min_length' && !('minimum' in check && check.minimum === 1)),
      )
      .map(() => name),
  );
  expect([...new Set(faulty)]).toEqual([]);
});
