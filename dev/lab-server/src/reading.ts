// Checks data from outside with a schema, and refuses requests whose data is invalid.
import type { Context } from 'hono';
import type { z } from 'zod';
import { Refusal } from './refusal.ts';

export function read<Schema extends z.ZodType>(schema: Schema, value: unknown): z.output<Schema> {
  const checked = schema.safeParse(value);
  if (!checked.success) throw new Refusal(400, 'INVALID_REQUEST');
  return checked.data;
}

export async function readJsonBody(c: Context): Promise<unknown> {
  try {
    const text = await c.req.text();
    return text === '' ? undefined : JSON.parse(text);
  } catch {
    // The body isn't valid JSON, or the connection broke before it was complete.
    throw new Refusal(400, 'INVALID_REQUEST');
  }
}

export const readCheckedBody = async <Schema extends z.ZodType>(c: Context, schema: Schema): Promise<z.output<Schema>> =>
  read(schema, await readJsonBody(c));
