import { access } from './access.ts';
import { admin } from './admin.ts';
import { catalog } from './catalog.ts';
import { company } from './company.ts';
import { computers } from './computers.ts';
import { files } from './files.ts';
import { finance } from './finance.ts';
import { flags } from './flags.ts';
import { invoicing } from './invoicing.ts';
import { laboratory } from './laboratory.ts';
import { overview } from './overview.ts';
import { patients } from './patients.ts';
import { sync } from './sync.ts';

export type * from './access.ts';
export type * from './admin.ts';
export type * from './catalog.ts';
export type * from './company.ts';
export type * from './computers.ts';
export type * from './files.ts';
export type * from './finance.ts';
export type * from './flags.ts';
export type * from './invoicing.ts';
export type * from './laboratory.ts';
export type * from './overview.ts';
export type * from './patients.ts';
export type * from './request.ts';
export type * from './sync.ts';

/** All requests that the window can send, by area. */
export const AREAS = {
  access,
  admin,
  catalog,
  company,
  computers,
  files,
  finance,
  flags,
  invoicing,
  laboratory,
  overview,
  patients,
  sync,
};

export const REQUESTS = {
  ...access,
  ...admin,
  ...catalog,
  ...company,
  ...computers,
  ...files,
  ...finance,
  ...flags,
  ...invoicing,
  ...laboratory,
  ...overview,
  ...patients,
  ...sync,
};
