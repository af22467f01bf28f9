import type { CatalogTest } from '@orvane/contracts';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { localToday } from '../../patients/patient-form.ts';

/** What a test that was just made costs the lab where it runs, from today on. */
export const addFirstCost = (api: Pick<Bridge, 'addTestSourceRate'>, { id, defaultSourceId }: CatalogTest, costPaise: number) =>
  api.addTestSourceRate({ testId: id, sourceId: defaultSourceId, costPaise, fromDay: localToday(), note: null });
