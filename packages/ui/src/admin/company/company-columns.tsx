/*
 * Defines the columns of two tables, the company's labs and its admins. The lab columns come from
 * a function because their pills depend on which lab this computer belongs to and which one is
 * being looked at, while the admin columns are constant.
 */
import type { CompanyAdmin, CompanyLab } from '@orvane/contracts';
import { Pill, type TableColumn } from '@orvane/ui-kit';

/**
 * The home lab is checked first, so a lab that matches both ids shows "This computer". A lab that
 * matches neither gives false, which React renders as nothing.
 */
const whereAbouts = ({ id }: CompanyLab, homeLabId: string | null, actingLabId: string | null) => {
  if (id === homeLabId) return <Pill tone="ok">This computer</Pill>;
  return id === actingLabId && <Pill tone="soon">Looking at</Pill>;
};

export const labColumns = (homeLabId: string | null, actingLabId: string | null): TableColumn<CompanyLab>[] => [
  { key: 'lab', header: 'Lab', cell: ({ name }) => <b>{name}</b>, text: ({ name }) => name, sortValue: ({ name }) => name },
  { key: 'here', header: 'Here', cell: lab => whereAbouts(lab, homeLabId, actingLabId), width: '8rem' },
];

/**
 * Shared by the pill, the text and the sort value, so that they can't disagree.
 */
const statusText = ({ active }: CompanyAdmin) => (active ? 'Active' : 'Deactivated');

export const companyAdminColumns: TableColumn<CompanyAdmin>[] = [
  {
    key: 'name',
    header: 'Company admin',
    cell: ({ name }) => <b>{name}</b>,
    text: ({ name }) => name,
    sortValue: ({ name }) => name,
  },
  { key: 'title', header: 'Title', cell: ({ title }) => title, sortValue: ({ title }) => title ?? '' },
  { key: 'username', header: 'Username', cell: ({ username }) => username, sortValue: ({ username }) => username },
  {
    key: 'state',
    header: 'State',
    cell: admin => <Pill tone={admin.active ? 'ok' : 'late'}>{statusText(admin)}</Pill>,
    text: statusText,
    sortValue: statusText,
    width: '7rem',
  },
];
