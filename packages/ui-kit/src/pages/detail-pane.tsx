import type { ReactNode } from 'react';
import type { BackTarget } from './back-button.tsx';
import { Page } from './page.tsx';
import { PageChrome } from './page-chrome.ts';

export type DetailPaneProps = {
  title: string;
  /** A line of facts about the item. */
  facts?: string;
  actions?: ReactNode;
  back?: BackTarget;
  /** Takes the place of the title and facts. */
  card?: ReactNode;
  children?: ReactNode;
};

// Without slots: the header of a pane stays in the pane, whatever frame is further out.
const IN_PANE = { titleShown: false };

/** The open item of a mailbox, or an editor over the whole width. */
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
