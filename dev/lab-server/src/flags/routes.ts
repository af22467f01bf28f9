// The routes for flags (warnings about records). With `choose-chain`, a user decides which computer's results count if two
// computers worked on the same test.
import { flagSettledSchema, labTestChainChosenSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { ANYONE } from '../guards.ts';
import { get, noInput, post, type Route } from '../routes.ts';
import { settleFlag, visibleFlags } from './list.ts';
import { chooseChain } from './split-tests.ts';

const chosenHead = labTestChainChosenSchema.pick({ chosenHeadId: true });

export const flagRoutes: Route[] = [
  get('/flags', ANYONE, noInput, visibleFlags),
  post('/flags/:flagId/settle', ANYONE, flagSettledSchema.pick({ note: true }), settleFlag),
  post('/laboratory/lab-tests/:labTestId/choose-chain', PERMISSION_SETS.approvers, chosenHead, chooseChain),
];
