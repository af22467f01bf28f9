import type { StaffRoleSummary, StaffSummary } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Hint, Notice, SaveBar, Section, SectionCards, SelectField, TextField } from '@orvane/ui-kit';
import { useId, useState } from 'react';
import { inSide, type Place } from '../../look/page-slots.tsx';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { useMakeOnce } from '../../records/use-make-once.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { useTickedItems } from '../../records/use-ticked-items.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { sortedIds } from '../sorted-ids.ts';
import { PermissionsFrom } from './permissions-from.tsx';
import { RoleBoxes } from './role-boxes.tsx';
import { PROBLEMS } from './staff-problems.ts';

/** The maximum length of a name or title, in characters. */
export const NAME_MAX = 100;

const TITLE_HINT = 'The title is for your records. It does not change what they can do.';
const NEW_HINT = `This makes a staff record with no login. You can give them a login afterwards. ${TITLE_HINT}`;
/** Some labs give a successor the login of the person before. */
const RENAME_NOTE =
  'For another person, choose New staff member. Otherwise, earlier payments and the signature on reports get this name.';

const COPY_HINT =
  'Ticks the roles of the person you choose in place of these. Change them before saving; that person stays as they are.';

type StaffFormProps = {
  /** The person to edit, or null for a new one. */
  person: StaffSummary | null;
  /** The lab's roles, or null if the user may not see them. A save then leaves the person's roles as they are. */
  staffRoles: readonly StaffRoleSummary[] | null;
  api: Pick<Bridge, 'listStaff' | 'saveStaff'>;
  canChange: boolean;
  /**
   * Called after the server has saved the person. The promise resolves to true if the staff list was reloaded. `isTypedOn` tells
   * whether the user has typed more since the save started.
   */
  onSaved: (saved: { id: string; isTypedOn: () => boolean }) => Promise<boolean>;
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  /**
   * The permissions of the chosen roles are shown in the element `side`, and the save buttons in `saveSide`. If an element is
   * undefined, its content is shown inside the form.
   */
  side?: Place;
  saveSide?: Place;
  /** The people whose roles can be copied. */
  people: readonly StaffSummary[];
};

type TypedPerson = { name: string; title: string | null; staffRoleIds?: string[] };

/** Pass a new `key` for each person, so that the form doesn't keep text typed for another person. */
export function StaffForm(props: StaffFormProps) {
  const { person, staffRoles, api, canChange, onSaved, onClose, onDraft, onFailure, side, saveSide, people } = props;
  const form = useId();
  const { values, changes, set, ...fields } = useRecordForm({ name: person?.name ?? '', title: person?.title ?? '' });
  const roles = useTickedItems(person?.staffRoleIds ?? []);
  const changed = fields.changed || roles.changed;
  const [copied, setCopied] = useState('');
  const { submit, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);
  const makeOnce = useMakeOnce(people);
  const isTypedOn = () => fields.isTypedSince(values) || roles.isTypedSince(roles.ticked);
  useDraft(onDraft, changed);

  async function save() {
    const name = values.name.trim();
    if (name === '') return setProblem('Enter a name.');
    const typed = { name, title: values.title.trim() || null, ...(staffRoles && { staffRoleIds: sortedIds(roles.ticked) }) };
    const { id } = await (person ? api.saveStaff(await overHeld(person, typed)) : make(typed));
    if (!(await onSaved({ id, isTypedOn }))) return;
    fields.settle(values);
    roles.settle(roles.ticked);
    setCopied('');
  }

  const make = (typed: TypedPerson) =>
    makeOnce({
      list: api.listStaff,
      isSent: ({ name, title = null, staffRoleIds, deactivatedAt }) =>
        deactivatedAt === null &&
        name === typed.name &&
        title === typed.title &&
        equalIgnoringEmptyFields(sortedIds(staffRoleIds), typed.staffRoleIds ?? []),
      make: () => api.saveStaff(typed),
      change: ({ id }) => api.saveStaff({ ...typed, id }),
    });

  /**
   * Fields that the user didn't change are taken from the server's current record. Otherwise the save could restore a role that
   * someone else has removed.
   */
  async function overHeld({ id }: StaffSummary, typed: TypedPerson) {
    const now = requireRowInFreshList(await api.listStaff(), one => one.id === id);
    return {
      id,
      name: 'name' in changes ? typed.name : now.name,
      title: 'title' in changes ? typed.title : (now.title ?? null),
      ...(staffRoles && { staffRoleIds: sortedIds(roles.onto(now.staffRoleIds)) }),
    };
  }

  function copyFrom(id: string) {
    setCopied(id);
    const other = people.find(one => one.id === id);
    const known = staffRoles?.map(role => role.id) ?? [];
    roles.set(other ? other.staffRoleIds.filter(one => known.includes(one)) : (person?.staffRoleIds ?? []));
  }

  return (
    <form id={form} aria-label="Staff member" noValidate onSubmit={event => submit(event, save)} className="grid gap-4">
      <SectionCards>
        <Section title="Person" hint={<Hint label="the person">{person ? TITLE_HINT : NEW_HINT}</Hint>}>
          <div className="grid gap-3 sm:grid-cols-2">
            <div className="grid content-start gap-1.5">
              <TextField
                label="Name"
                value={values.name}
                maxLength={NAME_MAX}
                autoFocus={!person}
                onChange={event => set({ name: event.target.value })}
              />
              {person && 'name' in changes && <p className="text-small text-muted">{RENAME_NOTE}</p>}
            </div>
            <TextField
              label="Title"
              value={values.title}
              maxLength={NAME_MAX}
              placeholder="Such as Senior technician"
              onChange={event => set({ title: event.target.value })}
            />
          </div>
        </Section>
        <Section title="Roles">
          {staffRoles ? (
            <RoleBoxes staffRoles={staffRoles} selected={roles.ticked} onChange={roles.set} />
          ) : (
            <Notice>You can’t see roles, so their roles stay as they are.</Notice>
          )}
        </Section>
        {staffRoles &&
          inSide(
            <>
              {people.length > 0 && (
                <Section title="Copy from" hint={<Hint label="copying roles">{COPY_HINT}</Hint>}>
                  <SelectField
                    label="Person to copy"
                    value={copied}
                    options={[
                      { value: '', label: person ? 'Keep their own' : 'Start with no role' },
                      ...people.map(({ id, name, title }) => ({ value: id, label: title ? `${name} · ${title}` : name })),
                    ]}
                    onChange={copyFrom}
                  />
                </Section>
              )}
              <PermissionsFrom staffRoles={staffRoles} staffRoleIds={roles.ticked} />
            </>,
            side,
          )}
      </SectionCards>
      {inSide(
        <SaveBar
          form={form}
          busy={busy}
          dirty={changed}
          isNew={!person}
          disabled={!canChange}
          problem={problem}
          onCancel={onClose}
          onDiscard={() => {
            fields.discard();
            roles.discard();
            setCopied('');
            setProblem(null);
          }}
        />,
        saveSide,
      )}
    </form>
  );
}
