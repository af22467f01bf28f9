import { useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../access/use-newest.ts';
import { type WorkIndex, workIndex } from './lab-board.ts';

const NONE = workIndex([]);

type Reading = { index: WorkIndex; refusal: unknown };

/** Who works on what. It stays empty while it is not wanted. */
export function useWorkIndex(api: Pick<Bridge, 'worklist'>, isWanted: boolean, round: number): Reading {
  const [reading, setReading] = useState<Reading>({ index: NONE, refusal: null });
  const begin = useNewest();
  useEffect(() => {
    const isNewest = begin();
    if (!isWanted) return;
    api.worklist({}).then(
      rows => isNewest() && setReading({ index: workIndex(rows), refusal: null }),
      refusal => isNewest() && setReading(({ index }) => ({ index, refusal })),
    );
  }, [api, isWanted, round, begin]);
  return reading;
}
