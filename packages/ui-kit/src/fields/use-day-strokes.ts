import { type KeyboardEvent, useRef } from 'react';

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
      const [, day = '', month = '', year = ''] = /^(\d\d?)[/.-](\d\d?)[/.-](\d{1,4})$/.exec(typed.current) ?? [];
      if (year === '' || (day.length === 2 && month.length === 2)) return;
      event.preventDefault();
      const text = `${year.padStart(4, '0')}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`;
      // Past React, which would else see no change.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(box, text);
      box.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}
