/*
 * Offers the username field, the text of its rule and the check of what was typed; the field
 * passes on raw text, and only `readUsername` trims and checks it.
 */
import { usernameSchema } from '@orvane/contracts';
import { TextField } from '@orvane/ui-kit';

const USERNAME_MAX = 254;

export const USERNAME_RULE = 'A username uses letters, digits and . _ @ + -, and starts with a letter or digit.';

/** Returns the username as the server stores it, or null if it isn't valid. */
export function readUsername(typed: string): string | null {
  // Spaces at the ends are removed before the check, so they alone don't make a username invalid.
  const read = usernameSchema.safeParse(typed.trim());
  return read.success ? read.data : null;
}

type UsernameFieldProps = { value: string; onChange: (typed: string) => void; 'data-autofocus'?: '' };

export const UsernameField = ({ onChange, ...rest }: UsernameFieldProps) => (
  <TextField
    {...rest}
    label="Username"
    maxLength={USERNAME_MAX}
    spellCheck={false}
    onChange={event => onChange(event.target.value)}
  />
);
