import type { Route } from '../routes.ts';
import { equipmentRoutes } from './equipment.ts';
import { rateListRoutes } from './rate-lists.ts';
import { rateRoutes } from './rates.ts';

/** The routes for the lab's equipment and for the costs of tests. */
export const costRoutes: Route[] = [...equipmentRoutes, ...rateRoutes, ...rateListRoutes];
