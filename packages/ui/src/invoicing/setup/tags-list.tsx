/*
 * Shows the tags as a table edited in place, where a tag needs only a name and can be hidden. Tags
 * are known by id, not by a typed code: `save` keeps the id of an existing row and uses `newId`
 * for a new one, so renaming a tag doesn't make a second one.
 */
import type { Tag } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { InlineList } from '../../records/inline-list.tsx';
import { type ListSettings, nameColumn, nameField, needName, visibilityColumn, visibilityField } from './setup-columns.tsx';
import { SETUP_PROBLEMS } from './setup-problems.ts';

/**
 * Built once, outside the component, so each render passes the same array.
 */
const COLUMNS = [nameColumn('Tag'), visibilityColumn];

type TagsListProps = ListSettings<Tag> & { api: Pick<Bridge, 'saveTag'> };

/** The list of tags that can be added to invoices. */
export const TagsList = ({ api, ...list }: TagsListProps) => (
  <InlineList
    {...list}
    label="Tags"
    rowKey={({ id }) => id}
    columns={COLUMNS}
    addLabel="Add tag"
    newLabel="New tag"
    empty="No tags yet."
    problems={SETUP_PROBLEMS}
    blank={{ name: '', hidden: false }}
    fromRow={({ name, hidden }) => ({ name, hidden })}
    fields={(draft, set) => ({ name: nameField(draft.name, set), offered: visibilityField(draft.hidden, set) })}
    check={needName}
    save={({ name, hidden }, row, newId) => api.saveTag({ id: row?.id ?? newId, name: name.trim(), hidden })}
  />
);
