import { createContext, useContext } from 'react';
import { createPortal } from 'react-dom';
import { useShown } from './use-shown.ts';

/** The element that lists the shortcuts of all visible screens together. Without it, each screen draws its own bar. */
export const KeyBarSlot = createContext<HTMLElement | null>(null);

export type KeyEntry = {
  /** The key as users know it: "Enter", "↑ ↓", "Ctrl+N". */
  key: string;
  text: string;
};

export type KeyBarProps = {
  keys: readonly KeyEntry[];
  /** The name that screen readers give to the list of shortcuts, such as "Invoice keys". */
  label?: string;
};

/** A bar that lists the shortcuts which work on the screen at the moment. */
export function KeyBar({ keys, label = 'Keys' }: KeyBarProps) {
  const slot = useContext(KeyBarSlot);
  const some = keys.length > 0;
  const [marker, shown] = useShown<HTMLSpanElement>(slot !== null && some);
  if (!some) return null;
  const list = (
    <ul aria-label={label} className="flex flex-wrap items-center gap-x-4 gap-y-1 text-fine text-rail-ink">
      {keys.map(({ key, text }) => (
        <li key={key} className="whitespace-nowrap">
          <kbd className="mr-1.5 inline-block rounded-tag bg-rail-ink px-1.5 font-mono font-semibold text-rail">{key}</kbd>
          {text}
        </li>
      ))}
    </ul>
  );
  if (!slot) return <div className="flex min-h-8.5 items-center bg-rail px-3 py-1">{list}</div>;
  return (
    <>
      <span ref={marker} aria-hidden="true" className="fixed size-0" />
      {shown && createPortal(list, slot)}
    </>
  );
}
