// The routes for packages, which are several tests sold together at one price.
import { randomUUID } from 'node:crypto';
import { type Package, type PackageRequest, packageRequestSchema } from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import { findChangedFields } from '../audit.ts';
import { known } from '../refusal.ts';
import { type Ask, get, noInput, post, put, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import { checkShortCode } from './short-codes.ts';

const { catalog } = PERMISSION_SETS;

export const packageRoutes: Route[] = [
  get('/catalog/packages', catalog, noInput, ({ lab }) => lab.setup.packages),
  post('/catalog/packages', catalog, packageRequestSchema, (ask, sent) => save(ask, null, sent)),
  put('/catalog/packages/:id', catalog, packageRequestSchema, (ask, sent) =>
    save(ask, known(ask.lab.setup.packages, ask.param('id')), sent),
  ),
];

function save({ lab, change }: Pick<Ask, 'lab' | 'change'>, held: Package | null, sent: PackageRequest): Package {
  const { packages, tests } = lab.setup;
  // The result isn't used. The lookup is made so that an id without a test stops the save before
  // anything changes.
  for (const id of sent.testIds) known(tests, id);
  // A sent active value wins, then the saved one, and a new package is active by default. An
  // update that leaves it out therefore doesn't turn on a deactivated package.
  const saved = { id: held?.id ?? randomUUID(), ...sent, active: sent.active ?? held?.active ?? true };
  // The package's own id goes along, because an update usually keeps its short code and must not
  // collide with itself.
  checkShortCode(lab.setup, saved.shortCode, saved.id);
  const action = held ? 'package.saved' : 'package.created';
  // The audit entry lists short codes in their order, such as "LIPID, CBC", so a new order also
  // counts as a change.
  const told = ({ testIds, ...rest }: Package) => ({
    ...rest,
    tests: testIds.map(id => known(tests, id).content.shortCode).join(', '),
  });
  change(
    { action, targetId: saved.id, ...findChangedFields(held && told(held), told(saved)) },
    { packages: replaceRow(packages, saved) },
  );
  return saved;
}
