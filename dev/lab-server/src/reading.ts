// Everything that comes from outside is read through its record, or refused.
import type { Context } from 'hono';
import type { z } from 'zod';
import { Refusal } from './callers.ts';

export function read<Schema extends z.ZodType>(schema: Schema, value: unknown): z.infer<Schema> {
  const checked = schema.safeParse(value);
  if (!checked.success) throw new Refusal(400, 'INVALID_REQUEST');
  return checked.data;
}

export async function bodyOf<Schema extends z.ZodType>(c: Context, schema: Schema): Promise<z.infer<Schema>> {
  let value: unknown;
  try {
    value = JSON.parse(await c.req.text());
  } catch {
    // Not JSON, or cut off by a connection that broke.
    throw new Refusal(400, 'INVALID_REQUEST');
  }
  return read(schema, value);
}
