import { type ReactNode, useContext, useEffect } from 'react';
import { createPortal } from 'react-dom';
import { classes } from '../theme/classes.ts';
import { BackButton, type BackTarget } from './back-button.tsx';
import { PageChrome } from './page-chrome.ts';

export type PageProps = {
  title: string;
  /** A line of numbers or facts beside the title. */
  subtitle?: ReactNode;
  /** Custom content that fills the free width of the header. */
  heading?: ReactNode;
  toolbar?: ReactNode;
  actions?: ReactNode;
  back?: BackTarget;
  children?: ReactNode;
};

/**
 * The scrolling part of a page. Its padding leaves room for shadows and focus rings, which would otherwise be cut off. Negative
 * margins make up for the padding. Space for the scroll bar is reserved, so nothing moves when the bar appears. If the page
 * contains a list beside the selected record (`data-mailbox`), all this is turned off.
 */
export const BODY =
  '-mx-3 -mb-3 min-h-0 flex-1 overflow-x-hidden overflow-y-auto pt-1.5 pr-1 pb-3 pl-3 [scrollbar-gutter:stable] has-data-save-bar:scroll-pb-24 has-data-mailbox:m-0 has-data-mailbox:p-0 has-data-mailbox:[scrollbar-gutter:auto]';

/** The layout of a screen or pane: a header line above a body. Only the body scrolls. */
export function Page({ title, subtitle, heading, toolbar, actions, back, children }: PageProps) {
  const { titleShown, headerSlot, backSlot, setBackShown, toolbarInSlot = true } = useContext(PageChrome);
  const hasBack = back !== undefined;

  useEffect(() => {
    if (!hasBack || !setBackShown) return;
    setBackShown(true);
    return () => setBackShown(false);
  }, [hasBack, setBackShown]);

  const line = (withToolbar: boolean) => (
    <>
      {subtitle && <Subtitle>{subtitle}</Subtitle>}
      {heading && <div className="min-w-0 grow basis-56">{heading}</div>}
      {withToolbar && toolbar}
      {actions && <div className="ml-auto flex min-w-0 flex-wrap items-center gap-2">{actions}</div>}
    </>
  );
  const inSlot = !titleShown && headerSlot;
  return (
    <div className="flex h-full min-h-0 flex-col gap-2.5">
      {inSlot ? (
        <>
          <h1 className="sr-only">{title}</h1>
          {createPortal(line(toolbarInSlot), headerSlot)}
          {back && backSlot && createPortal(<BackButton back={back} />, backSlot)}
          {toolbar && !toolbarInSlot && <div className="flex min-h-9 flex-wrap items-center gap-2">{toolbar}</div>}
        </>
      ) : (
        <header className={headerLook(titleShown || hasBack, heading, subtitle || toolbar || actions)}>
          {back && <BackButton back={back} />}
          <h1 className={titleShown ? 'font-title text-title font-bold' : 'sr-only'}>{title}</h1>
          {line(true)}
        </header>
      )}
      <div className={BODY}>{children}</div>
    </div>
  );
}

function headerLook(named: boolean, heading: ReactNode, rest: ReactNode): string {
  if (!named && !heading && !rest) return 'sr-only';
  return classes('flex min-h-9 flex-wrap gap-x-3 gap-y-2', heading ? 'items-start pb-1' : 'items-center');
}

function Subtitle({ children }: { children: ReactNode }) {
  return (
    <div title={typeof children === 'string' ? children : undefined} className="min-w-0 truncate text-small text-muted">
      {children}
    </div>
  );
}
