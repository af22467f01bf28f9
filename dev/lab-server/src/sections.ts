import { billingRoutes } from './billing/routes.ts';
import { catalogRoutes } from './catalog/routes.ts';
import { clientRoutes } from './clients/routes.ts';
import { companyRoutes } from './company-labs/routes.ts';
import { costRoutes } from './costs/routes.ts';
import { dayBookRoutes } from './day-book/routes.ts';
import { discountRoutes } from './discounts/routes.ts';
import { flagRoutes } from './flags/routes.ts';
import { labComputerRoutes } from './lab-computers/routes.ts';
import { personRoutes } from './person-routes.ts';
import { reportSetupRoutes } from './report-setup/routes.ts';
import { reportRoutes } from './reports/routes.ts';
import type { Route } from './routes.ts';
import { settingsRoutes } from './settings/routes.ts';
import { roleRoutes } from './staff/roles.ts';
import { staffRoutes } from './staff/staff.ts';
import { vendorRoutes } from './vendors/routes.ts';

/** All routes for logged-in people, grouped by section. */
export const SECTIONS: readonly Route[] = [
  ...personRoutes,
  ...settingsRoutes,
  ...staffRoutes,
  ...roleRoutes,
  ...labComputerRoutes,
  ...companyRoutes,
  ...catalogRoutes,
  ...costRoutes,
  ...billingRoutes,
  ...reportSetupRoutes,
  ...clientRoutes,
  ...discountRoutes,
  ...flagRoutes,
  ...dayBookRoutes,
  ...vendorRoutes,
  ...reportRoutes,
];
