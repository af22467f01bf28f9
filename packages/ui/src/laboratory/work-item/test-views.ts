import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import { useCallback, useEffect, useState } from 'react';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useNewest } from '../../reading/use-newest.ts';

/** What was read of an invoice's tests, by lab test id; a test whose read was refused is missing. */
export type TestViews = ReadonlyMap<string, LabTestView>;

const NONE: TestViews = new Map();

/**
 * Reads every test of an invoice while `isShown`: at once, with each new line and when asked. Whoever may not see the bench's
 * work is shown what the line says of them.
 */
export function useTestViews(
  api: Pick<Bridge, 'test'>,
  line: WorkInvoiceLine,
  isShown: boolean,
): { views: TestViews /** Every read was answered, if only by a refusal. */; isRead: boolean; readAgain: () => void } {
  const [views, setViews] = useState<TestViews | null>(null);
  const begin = useNewest();

  const readAgain = useCallback(async () => {
    const isNewest = begin();
    const read = await Promise.all(line.tests.map(({ labTestId }) => api.test(labTestId).catch(() => null)));
    if (isNewest()) setViews(new Map(read.flatMap(view => (view ? [[view.labTestId, view]] : []))));
  }, [api, line, begin]);

  useEffect(() => {
    if (isShown) readAgain();
  }, [readAgain, isShown]);
  return { views: views ?? NONE, isRead: views !== null, readAgain };
}
