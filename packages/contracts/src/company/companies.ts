// The labs of a company, and the administrators of all these labs.
import { z } from 'zod';
import { displayNameSchema, usernameSchema, uuid } from '../shared/index.ts';

export const companyLabSchema = z.object({ id: uuid, name: z.string() });
export type CompanyLab = z.infer<typeof companyLabSchema>;

export const companyAdminSchema = z.object({
  /** The administrator's staff id, which is the same in all labs of the company. */
  staffId: uuid,
  name: z.string(),
  title: z.string().nullable(),
  username: z.string(),
  /** True if the administrator may log in. */
  active: z.boolean(),
  /** True if this is the user who sent the request. */
  you: z.boolean().default(false),
});
export type CompanyAdmin = z.infer<typeof companyAdminSchema>;

export const companySchema = z.object({ labs: z.array(companyLabSchema), companyAdmins: z.array(companyAdminSchema) });
export type Company = z.infer<typeof companySchema>;

/** A request to create a lab, which has only a name at first. An administrator then switches to the new lab and sets it up. */
export const labCreateRequestSchema = z.strictObject({ name: displayNameSchema });
export type LabCreateRequest = z.infer<typeof labCreateRequestSchema>;

export const companyAdminCreateRequestSchema = z.strictObject({
  name: displayNameSchema,
  title: displayNameSchema.nullish(),
  username: usernameSchema,
});
export type CompanyAdminCreateRequest = z.infer<typeof companyAdminCreateRequestSchema>;
