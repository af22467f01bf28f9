import type { Route } from '../routes.ts';
import { equipmentRoutes } from './equipment.ts';
import { rateListRoutes } from './rate-lists.ts';
import { rateRoutes } from './rates.ts';

/** The lab's equipment, and what tests cost where they run. */
export const costRoutes: Route[] = [...equipmentRoutes, ...rateRoutes, ...rateListRoutes];
