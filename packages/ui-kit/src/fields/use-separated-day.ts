import { type KeyboardEvent, useRef } from 'react';

/**
 * A day with its separators, from the first digit of its year on. After a day of two digits and a month that can't get a second
 * one the engine reads it right.
 */
const SEPARATED = /^(?!\d\d\D(?:\d\d|[2-9])\D)(\d\d?)[/.-](\d\d?)[/.-](\d{1,4})$/;

/**
 * Lets a day be typed with slashes, dots or hyphens: "5/1/2026". The engine's date box ignores them and waits for a second digit
 * of each part, so it would make 5 December of it. The year's digits are therefore kept from the engine.
 */
export function useSeparatedDay() {
  const typed = useRef('');
  const beginAnew = () => {
    typed.current = '';
  };
  return {
    onBlurCapture: beginAnew,
    onPointerDownCapture: beginAnew,
    onKeyDownCapture(event: KeyboardEvent<HTMLInputElement>) {
      const { key, shiftKey, currentTarget: box } = event;
      if (key === 'Shift') return;
      if (key === 'Tab' && !shiftKey && SEPARATED.test(typed.current)) leaveByTab(box);
      typed.current = /^[\d/.-]$/.test(key) ? typed.current + key : '';
      const [, day = '', month = '', year = ''] = SEPARATED.exec(typed.current) ?? [];
      if (year === '') return;
      event.preventDefault();
      const text = `${year.padStart(4, '0')}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
      // Past React, which would else see no change.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(box, text);
      box.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}

/** The engine is still at the month, and Tab would go on to the year: the digits meant for the next field would end up there. */
function leaveByTab(box: HTMLInputElement) {
  box.inert = true;
  setTimeout(() => {
    box.inert = false;
  });
}
