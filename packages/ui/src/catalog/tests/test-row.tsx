/*
 * Turns a listed test into an item for the mailbox list. The caller supplies the heading, the
 * waiting review and the handler for activating, and the rest is read from the test. A separate
 * function picks the one status label that the row has room for.
 */
import type { CatalogTestUpdateReview } from '@orvane/contracts';
import type { ListedCatalogTest } from '@orvane/requests';
import { type MailboxItem, Pill } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { EyeIcon } from '../../look/action-icons.tsx';
import { count } from '../../words/count.ts';
import { hasRangesNotInForce } from '../rules/coverage.ts';
import { detailLine } from './test-list.ts';

/**
 * With null for `onActivate`, the item gets no `actions` field at all.
 */
type RowParts = { heading: string; review: CatalogTestUpdateReview | undefined; onActivate: (() => void) | null };

export function testRow(test: ListedCatalogTest, { heading, review, onActivate }: RowParts): MailboxItem {
  const { name, shortCode, parameters } = test.content;
  // Hidden parameters aren't counted: with 5 parameters, 2 of them hidden, the row shows 3.
  const reported = parameters.filter(({ hidden }) => !hidden).length;
  const label = `${shortCode} ${name}`;
  return {
    id: test.id,
    label,
    title: (
      <>
        <span className="font-mono">{shortCode}</span> {name}
      </>
    ),
    heading,
    aside: <span title={count(reported, 'parameter', 'parameters')}>{reported}</span>,
    detail: detailLine(test),
    muted: !test.active,
    status: statusOf(test, review),
    ...(onActivate && { actions: [{ label: 'Activate', icon: <EyeIcon />, onSelect: onActivate }] }),
  };
}

/**
 * The first match wins, so the order of the checks is the order of importance. An outsourced test
 * with a waiting review shows "Update" or "Link", not "Outlab".
 */
function statusOf(test: ListedCatalogTest, review: CatalogTestUpdateReview | undefined): ReactNode {
  if (!test.active) return <Pill>Deactivated</Pill>;
  // Reference ranges from the master catalog aren't used until someone at the lab has saved them. This label takes precedence
  // over "Update" and "Outlab", because the list shows the problem nowhere else.
  if (hasRangesNotInForce(test)) return <Pill tone="soon">Ranges not active</Pill>;
  if (review) return <Pill tone="soon">{review.kind === 'link' ? 'Link' : 'Update'}</Pill>;
  return test.outsourced ? <Pill tone="info">Outlab</Pill> : undefined;
}
