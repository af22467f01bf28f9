import { Notice, Page, type PageProps } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';

type ListPageProps = Pick<PageProps, 'title' | 'heading'> & {
  /** The message for a list that could not be read. */
  problem: string | null;
  notices?: ReactNode;
  /** A ref to the element around the whole screen. */
  place?: Ref<HTMLDivElement>;
  children: ReactNode;
};

/** Shows notices and problems above a list and the details of its selected row. */
export function ListPage({ title, heading, problem, notices, place, children }: ListPageProps) {
  return (
    <Page title={title} heading={heading}>
      <div ref={place} className="flex h-full flex-col">
        <div className="grid gap-2 p-3 empty:hidden">
          {notices}
          {problem && <Notice tone="problem">{problem}</Notice>}
        </div>
        <div className="min-h-0 flex-1">{children}</div>
      </div>
    </Page>
  );
}
