/*
 * Draws a menu, a top bar and a footer around a page, and hands the page their empty elements
 * through context. State setters serve as refs: React calls them with the mounted elements, and
 * the next render passes these down.
 */
import { KeyBarSlot, PageChrome, Rail } from '@orvane/ui-kit';
import { type ReactNode, useMemo, useState } from 'react';

/**
 * A simple frame that leaves a page the same space as the application does: next to the main menu, and between the top bar and
 * the status bar.
 */
export function ScreenFrame({ name, children }: { name: string; children: ReactNode }) {
  // Null during the first render. A plain ref object wouldn't cause the render that tells the page
  // about the element.
  const [headerSlot, setHeaderSlot] = useState<HTMLElement | null>(null);
  const [backSlot, setBackSlot] = useState<HTMLElement | null>(null);
  // Set by the page through `chrome`. The back slot stays mounted while hidden, so its element
  // remains available.
  const [backShown, setBackShown] = useState(false);
  const [keySlot, setKeySlot] = useState<HTMLElement | null>(null);
  // Keeps the same object until a slot changes, so a change of `backShown` gives the context's
  // readers no new value. `setBackShown` needn't be listed, because React keeps state setters the
  // same.
  const chrome = useMemo(
    () => ({ titleShown: false, headerSlot, backSlot, setBackShown, toolbarInSlot: false }),
    [headerSlot, backSlot],
  );
  return (
    <div className="relative flex h-screen overflow-clip">
      <Rail label="Areas" items={[]} active={null} onSelect={() => {}} />
      <div className="flex min-w-0 flex-1 flex-col">
        <div className="flex min-h-13 flex-wrap items-center gap-x-3 gap-y-1 border-b bg-paper px-4 py-2">
          <div ref={setBackSlot} hidden={!backShown} />
          <span className="font-title text-title font-bold">{name}</span>
          <div ref={setHeaderSlot} className="flex min-w-0 flex-1 flex-wrap items-center justify-end gap-2" />
        </div>
        <PageChrome value={chrome}>
          <KeyBarSlot value={keySlot}>
            <main className="min-h-0 flex-1 p-3 has-data-mailbox:p-0">{children}</main>
          </KeyBarSlot>
        </PageChrome>
        <footer ref={setKeySlot} data-foot="" className="flex min-h-8.5 flex-wrap items-center gap-x-4 bg-rail px-3" />
      </div>
    </div>
  );
}
