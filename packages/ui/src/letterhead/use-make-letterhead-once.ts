import type { LetterheadDesign, LetterheadSummary, NewLetterheadRequest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { equalIgnoringEmptyFields } from '../records/equal-ignoring-empty-fields.ts';
import { useMakeOnce } from '../records/use-make-once.ts';

export type NewLetterheadBridge = Pick<Bridge, 'listLetterheads' | 'newLetterhead'>;

/**
 * Returns a function that creates a letterhead. If an earlier attempt already created it, `change` updates it with the user's
 * edits since then.
 */
export function useMakeLetterheadOnce(api: NewLetterheadBridge, letterheads: readonly LetterheadSummary[]) {
  const makeOnce = useMakeOnce(letterheads);
  return async (
    request: NewLetterheadRequest,
    design: LetterheadDesign,
    change?: (made: LetterheadSummary) => Promise<LetterheadSummary>,
  ): Promise<string> => {
    const { id } = await makeOnce({
      list: async () => (await api.listLetterheads()).letterheads,
      isSent: ({ name, document }) => name === request.name && equalIgnoringEmptyFields(document, design),
      make: () => api.newLetterhead(request),
      change,
    });
    return id;
  };
}
