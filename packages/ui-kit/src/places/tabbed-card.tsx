import { createContext, type ReactNode, useContext, useId, useMemo, useState } from 'react';
import { PageChrome } from '../pages/page-chrome.ts';
import { classes } from '../theme/classes.ts';
import { Tabs, type TabsProps } from './tabs.tsx';

/** True inside a TabbedCard. Tabs inside it are drawn in a less prominent style. */
export const NestedTabs = createContext(false);

export type TabbedCardProps = Pick<TabsProps, 'label' | 'items' | 'active' | 'onSelect'> & {
  /** A title at the start of the row of tabs. */
  title?: string;
  /** The content of the chosen tab. */
  children?: ReactNode;
};

/** A row of tabs above a card with the chosen screen. The screen's header and back button are drawn in the row of tabs. */
export function TabbedCard({ label, title, items, active, onSelect, children }: TabbedCardProps) {
  const nested = useContext(NestedTabs);
  const base = useId();
  const tabId = (id: string) => `${base}tab-${id.replace(/[^A-Za-z0-9_-]/g, '-')}`;
  const [headerSlot, setHeaderSlot] = useState<HTMLElement | null>(null);
  const [backSlot, setBackSlot] = useState<HTMLElement | null>(null);
  const [backShown, setBackShown] = useState(false);
  const chrome = useMemo(() => ({ titleShown: false, headerSlot, backSlot, setBackShown }), [headerSlot, backSlot]);

  return (
    <div className="group/tabbed flex h-full min-h-0 flex-col">
      <div
        className={classes(
          'flex flex-wrap gap-x-3 gap-y-1 group-has-data-mailbox/tabbed:px-3 group-has-data-mailbox/tabbed:pt-2',
          'items-end',
          nested && 'border-b',
        )}
      >
        <div ref={setBackSlot} hidden={!backShown} className="mb-1" />
        {title && (
          <span aria-hidden="true" className="mb-1.5 font-title text-title font-bold">
            {title}
          </span>
        )}
        <Tabs
          label={label}
          items={items}
          active={active}
          onSelect={onSelect}
          tabId={tabId}
          panelId={`${base}panel`}
          underline={nested}
        />
        <div ref={setHeaderSlot} className="mb-1 flex min-w-0 flex-1 flex-wrap items-center justify-end gap-2 empty:hidden" />
      </div>
      <div
        role="tabpanel"
        id={`${base}panel`}
        aria-labelledby={tabId(active)}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: The panel must be focusable, so that it can be scrolled by keyboard.
        tabIndex={0}
        className={classes(
          'min-h-0 flex-1 focus-visible:-outline-offset-2',
          nested
            ? 'pt-2.5 has-data-mailbox:pt-0'
            : 'rounded-sheet border bg-sheet p-3 shadow-raised has-data-mailbox:overflow-clip has-data-mailbox:p-0',
          !nested && !title && !backShown && 'rounded-tl-none',
        )}
      >
        <PageChrome value={chrome}>
          <NestedTabs value={true}>{children}</NestedTabs>
        </PageChrome>
      </div>
    </div>
  );
}
