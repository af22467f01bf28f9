/*
 * Connects the two read requests of the home page to `core.home`. Neither takes a payload, and
 * each has its own set of permitted readers.
 */
import { PERMISSION_SETS } from '@orvane/domain';
import type { overview } from '@orvane/requests';
import { noPayload } from './payloads/shared.ts';
import { lab, type Rows } from './row.ts';

const { myDayReaders, toCollectReaders } = PERMISSION_SETS;

export const overviewRows: Rows<typeof overview> = {
  homeMyDay: lab(noPayload, myDayReaders, 'read', (_, core, ctx, permissions) => core.home.myDay(ctx, permissions)),
  homeToCollect: lab(noPayload, toCollectReaders, 'read', (_, core, ctx) => core.home.toCollect(ctx)),
};
