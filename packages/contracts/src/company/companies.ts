// The labs of one company, and the people who administer them all.
import { z } from 'zod';
import { displayNameSchema, usernameSchema, uuid } from '../shared/index.ts';

export const companyLabSchema = z.object({ id: uuid, name: z.string() });
export type CompanyLab = z.infer<typeof companyLabSchema>;

export const companyAdminSchema = z.object({
  /** One staff id, shared by all labs of the company. */
  staffId: uuid,
  name: z.string(),
  title: z.string().nullable(),
  username: z.string(),
  /** May log in. */
  active: z.boolean(),
  /** The administrator is the person asking. */
  you: z.boolean().default(false),
});
export type CompanyAdmin = z.infer<typeof companyAdminSchema>;

export const companySchema = z.object({ labs: z.array(companyLabSchema), companyAdmins: z.array(companyAdminSchema) });
export type Company = z.infer<typeof companySchema>;

/** A new lab holds nothing but its name; a person fills it in after switching to it. */
export const labCreateRequestSchema = z.strictObject({ name: displayNameSchema });
export type LabCreateRequest = z.infer<typeof labCreateRequestSchema>;

export const companyAdminCreateRequestSchema = z.strictObject({
  name: displayNameSchema,
  title: displayNameSchema.nullish(),
  username: usernameSchema,
});
export type CompanyAdminCreateRequest = z.infer<typeof companyAdminCreateRequestSchema>;
