import { type RefObject, useEffect, useRef } from 'react';

const TYPING_FIELD = 'input:not([readonly], [type=radio])';

/** After each error, moves the focus to the form's first text field. Its text is selected, so that typing replaces it. */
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
