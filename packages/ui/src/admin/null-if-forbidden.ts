import { codeOf } from '../words/refusal.ts';

/** Returns null if the user may not read the data, so that the screen can do without it. Other errors are thrown. */
export async function nullIfForbidden<Answer>(read: Promise<Answer>): Promise<Answer | null> {
  try {
    return await read;
  } catch (error) {
    if (codeOf(error) === 'FORBIDDEN') return null;
    throw error;
  }
}
