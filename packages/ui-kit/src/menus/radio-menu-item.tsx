import { MENU_ITEM } from './use-menu.ts';

type MenuChoiceProps = { label: string; count?: number | undefined; chosen: boolean; onChoose: () => void };

/** A menu item that shows a check mark if it is chosen. At most one item of its group is chosen. */
export const RadioMenuItem = ({ label, count, chosen, onChoose }: MenuChoiceProps) => (
  <button type="button" role="menuitemradio" aria-checked={chosen} tabIndex={-1} onClick={onChoose} className={MENU_ITEM}>
    <span aria-hidden="true" className="w-3 shrink-0 text-accent">
      {chosen && '✓'}
    </span>
    {label}
    {count !== undefined && <span className="ml-auto font-bold tabular-nums">{count}</span>}
  </button>
);
