/*
 * Joins the route lists of the catalog's modules into one array, with the price routes at the
 * front.
 */
import type { Route } from '../routes.ts';
import { packageRoutes } from './packages.ts';
import { priceRoutes } from './prices.ts';
import { reviewRoutes } from './reviews.ts';
import { ruleRoutes } from './rules.ts';
import { testRoutes } from './tests.ts';

export const catalogRoutes: Route[] = [...priceRoutes, ...testRoutes, ...ruleRoutes, ...packageRoutes, ...reviewRoutes];
