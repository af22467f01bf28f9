import { type KeyboardEvent, useRef } from 'react';

const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set;

/**
 * Lets a day be typed with strokes: "5/1/2026". The engine's date box ignores them and waits for a second digit of each part,
 * so it would make 5 December of it. Where a part has one digit, the year is therefore taken from the engine.
 */
export function useDayStrokes() {
  const typed = useRef('');
  const beginAnew = () => {
    typed.current = '';
  };
  return {
    onBlurCapture: beginAnew,
    onPointerDownCapture: beginAnew,
    onKeyDownCapture(event: KeyboardEvent<HTMLInputElement>) {
      const { key, currentTarget: box } = event;
      if (key === 'Shift') return;
      typed.current = /^[\d/.-]$/.test(key) ? typed.current + key : '';
      const [text, day = '', month = '', year = ''] = /^(\d\d?)[/.-](\d\d?)[/.-](\d{1,4})$/.exec(typed.current) ?? [];
      if (!text || (day.length === 2 && month.length === 2)) return;
      event.preventDefault();
      // Past React, which would else see no change.
      setValue?.call(box, `${year.padStart(4, '0')}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`);
      box.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}
