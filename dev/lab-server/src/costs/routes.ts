/*
 * Joins the routes for equipment, single test costs and imported rate lists.
 */
import type { Route } from '../routes.ts';
import { equipmentRoutes } from './equipment.ts';
import { rateListRoutes } from './rate-lists.ts';
import { rateRoutes } from './rates.ts';

export const costRoutes: Route[] = [...equipmentRoutes, ...rateRoutes, ...rateListRoutes];
