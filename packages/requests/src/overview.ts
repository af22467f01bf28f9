import type { MyDay, ToCollectRow } from '@orvane/application';
import { nothing, request } from './request.ts';

export const overview = {
  homeMyDay: request('overview:myDay', nothing).answers<MyDay>(),
  homeToCollect: request('overview:toCollect', nothing).answers<{ rows: ToCollectRow[]; total: number }>(),
};
