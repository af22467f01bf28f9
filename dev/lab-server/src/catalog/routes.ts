import type { Route } from '../routes.ts';
import { packageRoutes } from './packages.ts';
import { priceRoutes } from './prices.ts';
import { reviewRoutes } from './reviews.ts';
import { ruleRoutes } from './rules.ts';
import { testRoutes } from './tests.ts';

/** The routes for the catalog's tests, prices, rules, packages and reviews. */
export const catalogRoutes: Route[] = [...priceRoutes, ...testRoutes, ...ruleRoutes, ...packageRoutes, ...reviewRoutes];
