import { Notice, Page } from '@orvane/ui-kit';
import type { ReactNode, Ref } from 'react';

type ListPageProps = {
  title: string;
  /** What the list could not read. */
  problem: string | null;
  notices?: ReactNode;
  /** Around all of it. */
  place?: Ref<HTMLDivElement>;
  children: ReactNode;
};

/** A screen that is one list beside its open row, under what there is to say about it. */
export function ListPage({ title, problem, notices, place, children }: ListPageProps) {
  return (
    <Page title={title}>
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
