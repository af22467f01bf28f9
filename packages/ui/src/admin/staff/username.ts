import { usernameSchema } from '@orvane/contracts';

export const USERNAME_MAX = 254;

/** The username as the server keeps it, or null when it can't be one. */
export function readUsername(typed: string): string | null {
  const read = usernameSchema.safeParse(typed.trim());
  return read.success ? read.data : null;
}

export const USERNAME_RULE = 'A username uses letters, digits and . _ @ + -, and starts with a letter or digit.';
