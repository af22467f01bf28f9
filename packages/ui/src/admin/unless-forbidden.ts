import { codeOf } from '../words/refusal.ts';

/** What was read, or null for someone who may not see it: the screen does without. */
export async function unlessForbidden<Answer>(read: Promise<Answer>): Promise<Answer | null> {
  try {
    return await read;
  } catch (error) {
    if (codeOf(error) === 'FORBIDDEN') return null;
    throw error;
  }
}
