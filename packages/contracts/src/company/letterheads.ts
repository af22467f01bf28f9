// The lab's letterhead designs on the server: drafts, saved versions, and which design is printed on reports and invoices.
import { z } from 'zod';
import { letterheadDesignSchema, looseLetterheadDesignSchema } from '../letterhead/index.ts';
import { imageSchema, instant, isNotBlank, letterText, uuid } from '../shared/index.ts';

const designName = letterText(60).refine(isNotBlank);

export const letterheadUsesSchema = z.object({ reports: z.boolean(), invoices: z.boolean() });
export type LetterheadUses = z.infer<typeof letterheadUsesSchema>;

export const summaryShape = {
  id: uuid,
  name: designName,
  /** True if the design is hidden in the list of letterheads. */
  hidden: z.boolean(),
  inUse: letterheadUsesSchema,
  /** True if there is a draft that is newer than the current version. */
  hasDraft: z.boolean(),
  /** Null if no version has been saved yet. */
  currentVersion: z.int().nullable(),
  /** The current version, or the draft if there is no version yet. */
  document: looseLetterheadDesignSchema,
};

export const versionEntry = z.object({ number: z.int(), savedAt: instant, savedBy: z.string() });

/** All letterhead designs, sorted by name and then by id. */
export const letterheadListSchema = z.object({ letterheads: z.array(z.object(summaryShape)) });
export type LetterheadList = z.infer<typeof letterheadListSchema>;
export type LetterheadSummary = LetterheadList['letterheads'][number];

/** A design to edit. `document` is the draft, or the current version if there is no draft. */
export const letterheadDetailSchema = z.object({
  ...summaryShape,
  draftSavedAt: instant.nullable(),
  draftSavedBy: z.string().nullable(),
  /** All saved versions, newest first. */
  versions: z.array(versionEntry),
});
export type LetterheadDetail = z.infer<typeof letterheadDetailSchema>;

export const letterheadVersionSchema = versionEntry.extend({ document: looseLetterheadDesignSchema });
export type LetterheadVersion = z.infer<typeof letterheadVersionSchema>;

export const newLetterheadRequestSchema = z.strictObject({
  name: designName,
  /** A built-in template, or the id of a design to copy. */
  from: z.union([z.strictObject({ template: z.enum(['band', 'centre', 'side']) }), z.strictObject({ letterheadId: uuid })]),
});
export type NewLetterheadRequest = z.infer<typeof newLetterheadRequestSchema>;

export const letterheadDraftRequestSchema = z.strictObject({ document: letterheadDesignSchema });
export type LetterheadDraftRequest = z.infer<typeof letterheadDraftRequestSchema>;

export const letterheadChangeRequestSchema = z
  .strictObject({ name: designName.optional(), hidden: z.boolean().optional() })
  .refine(change => change.name !== undefined || change.hidden !== undefined, 'Change the name or hide it');
export type LetterheadChangeRequest = z.infer<typeof letterheadChangeRequestSchema>;

/** The id of the letterhead for reports, and the id of the one for invoices. Both can be the same. */
export const letterheadUsesRequestSchema = z.strictObject({ reports: uuid, invoices: uuid });
export type LetterheadUsesRequest = z.infer<typeof letterheadUsesRequestSchema>;

export const letterheadPictureRequestSchema = z.strictObject({ image: imageSchema });
export type LetterheadPictureRequest = z.infer<typeof letterheadPictureRequestSchema>;

export const letterheadPictureSchema = z.object({ assetId: uuid });
export type LetterheadPicture = z.infer<typeof letterheadPictureSchema>;
