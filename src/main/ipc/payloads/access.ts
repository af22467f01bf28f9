import { uuid } from '@orvane/contracts';
import { z } from 'zod';
import { filledText, secret, text } from './shared.ts';

// In this file, only the length of PINs and passwords is checked. `SessionManager` checks that a PIN has 4 to 6 digits, and the
// server checks new passwords.
const pin = text(16);
const username = filledText(254);

export const loginSchema = z.strictObject({ username, password: secret });
export const loginPinSchema = z.strictObject({ username, pin });
export const pinSchema = z.strictObject({ pin, password: secret });
export const unlockPinSchema = z.strictObject({ staffId: uuid, pin });
export const unlockPasswordSchema = z.strictObject({ staffId: uuid, password: secret });
export const confirmSensitiveSchema = z.strictObject({ secret });
export const changePasswordSchema = z.strictObject({ currentPassword: secret, newPassword: secret });
