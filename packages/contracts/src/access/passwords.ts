// Schemas for passwords in requests. Passwords are never trimmed or changed to lower case.
import { z } from 'zod';
import { hasNoNul, upTo } from '../shared/index.ts';

export const MAX_SECRET_LENGTH = 1024;

export const passwordSchema = z.string().min(1).refine(upTo(MAX_SECRET_LENGTH)).refine(hasNoNul);

export const newPasswordSchema = passwordSchema.refine(password => password.length >= 10);
