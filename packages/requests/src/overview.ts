import type { MyDay, ToCollectRow } from '@orvane/application';
import { request, withoutPayload } from './request.ts';

export const overview = {
  homeMyDay: request('overview:myDay', withoutPayload).answers<MyDay>(),
  homeToCollect: request('overview:toCollect', withoutPayload).answers<{ rows: ToCollectRow[]; total: number }>(),
};
