/*
 * Checks the payloads for listing the flags of one record and for settling a flag with a note.
 */
import { uuid } from '@orvane/contracts';
import { z } from 'zod';
import { filledText, reason } from './shared.ts';

export const flagsForRecordSchema = z.strictObject({ aggregateType: filledText(64), aggregateId: uuid });
export const flagSettleSchema = z.strictObject({ flagId: uuid, note: reason });
