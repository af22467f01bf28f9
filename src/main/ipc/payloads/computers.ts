/*
 * Checks the payload for activating a computer, and accepts only an empty object when an
 * activation code is requested.
 */
import { activateRequestSchema } from '@orvane/contracts';
import { z } from 'zod';

export const activateSchema = activateRequestSchema.strict();
export const labComputerActivationCodeSchema = z.strictObject({});
