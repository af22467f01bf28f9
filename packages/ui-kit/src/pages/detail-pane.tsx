import type { ReactNode } from 'react';
import type { BackTarget } from './back-button.tsx';
import { Page } from './page.tsx';
import { PageChrome } from './page-chrome.ts';

export type DetailPaneProps = {
  title: string;
  /** A line of short information about the record, under its title. */
  facts?: string;
  actions?: ReactNode;
  back?: BackTarget;
  /** Shown at the top of the pane instead of `title` and `facts`. */
  card?: ReactNode;
  children?: ReactNode;
};

// The pane has its own heading, so the page's title isn't shown a second time. `headerSlot` is left out, so that the heading and
// buttons stay inside the pane.
const IN_PANE = { titleShown: false };

/** The pane beside a list, which usually shows the details of the selected record. */
export function DetailPane({ title, facts, actions, back, card, children }: DetailPaneProps) {
  const heading = card ?? (
    <>
      <h2 className="font-title text-title font-bold wrap-anywhere">{title}</h2>
      {facts && <p className="text-small text-muted">{facts}</p>}
    </>
  );
  return (
    <PageChrome value={IN_PANE}>
      <Page title={title} heading={heading} actions={actions} back={back}>
        <div className="flex min-h-full flex-col gap-6">{children}</div>
      </Page>
    </PageChrome>
  );
}
