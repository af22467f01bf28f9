import { type RefObject, useEffect, useRef } from 'react';

const TYPING_FIELD = 'input:not([readonly], [type=radio])';

/**
 * Puts the person back into the form after each refusal: into the first field to type in, not a choice above it. What stands
 * there is selected, so that typing it once more doesn't lengthen it.
 */
export function useFocusFirstFieldOn(problem: string | null): RefObject<HTMLFormElement | null> {
  const form = useRef<HTMLFormElement>(null);
  useEffect(() => {
    if (problem === null) return;
    const field = form.current?.querySelector<HTMLInputElement>(TYPING_FIELD);
    field?.focus();
    field?.select();
  }, [problem]);
  return form;
}
