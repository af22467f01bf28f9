// The lab's library of letterhead designs on the server: their drafts, saved versions and where each one prints.
import { z } from 'zod';
import { letterheadDesignSchema, looseLetterheadDesignSchema } from '../letterhead/index.ts';
import { imageSchema, instant, isNotBlank, letterText, uuid } from '../shared/index.ts';

const designName = letterText(60).refine(isNotBlank);

export const letterheadUsesSchema = z.object({ reports: z.boolean(), invoices: z.boolean() });
export type LetterheadUses = z.infer<typeof letterheadUsesSchema>;

export const summaryShape = {
  id: uuid,
  name: designName,
  /** Left out of the library. */
  hidden: z.boolean(),
  inUse: letterheadUsesSchema,
  /** A draft newer than the current version is held. */
  hasDraft: z.boolean(),
  /** Null while no version was saved. */
  currentVersion: z.int().nullable(),
  /** The current version; the draft while there is none. */
  document: looseLetterheadDesignSchema,
};

export const versionEntry = z.object({ number: z.int(), savedAt: instant, savedBy: z.string() });

/** Sorted by name, then by id. */
export const letterheadListSchema = z.object({ letterheads: z.array(z.object(summaryShape)) });
export type LetterheadList = z.infer<typeof letterheadListSchema>;
export type LetterheadSummary = LetterheadList['letterheads'][number];

/** Here `document` is the draft, or the current version to begin one from. */
export const letterheadDetailSchema = z.object({
  ...summaryShape,
  draftSavedAt: instant.nullable(),
  draftSavedBy: z.string().nullable(),
  /** Newest first. */
  versions: z.array(versionEntry),
});
export type LetterheadDetail = z.infer<typeof letterheadDetailSchema>;

export const letterheadVersionSchema = versionEntry.extend({ document: looseLetterheadDesignSchema });
export type LetterheadVersion = z.infer<typeof letterheadVersionSchema>;

export const newLetterheadRequestSchema = z.strictObject({
  name: designName,
  /** A template of the app, or a design to copy. */
  from: z.union([z.strictObject({ template: z.enum(['band', 'centre', 'side']) }), z.strictObject({ letterheadId: uuid })]),
});
export type NewLetterheadRequest = z.infer<typeof newLetterheadRequestSchema>;

export const letterheadDraftRequestSchema = z.strictObject({ document: letterheadDesignSchema });
export type LetterheadDraftRequest = z.infer<typeof letterheadDraftRequestSchema>;

export const letterheadChangeRequestSchema = z
  .strictObject({ name: designName.optional(), hidden: z.boolean().optional() })
  .refine(change => change.name !== undefined || change.hidden !== undefined, 'Change the name or hide it');
export type LetterheadChangeRequest = z.infer<typeof letterheadChangeRequestSchema>;

/** The design that prints on reports and the one that prints on invoices. */
export const letterheadUsesRequestSchema = z.strictObject({ reports: uuid, invoices: uuid });
export type LetterheadUsesRequest = z.infer<typeof letterheadUsesRequestSchema>;

export const letterheadPictureRequestSchema = z.strictObject({ image: imageSchema });
export type LetterheadPictureRequest = z.infer<typeof letterheadPictureRequestSchema>;

export const letterheadPictureSchema = z.object({ assetId: uuid });
export type LetterheadPicture = z.infer<typeof letterheadPictureSchema>;
