/*
 * Draws the form for one role, while useRoleForm holds the typed values, the ticks, the copied
 * role and the saving. Each field shows a value from that hook and hands its changes back to it.
 * The copy section, the limits and the save bar go through inSide with a place chosen by the
 * caller. The limit fields and the save bar therefore get the form's id, so that their tie to the
 * form doesn't rest on being nested in it.
 */
import { CheckboxGroup, ChoiceGroup, Hint, SaveBar, Section, SectionCards, SelectField, TextField } from '@orvane/ui-kit';
import { useId } from 'react';
import { inSide, type Place } from '../../look/page-slots.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { PERMISSION_GROUPS } from './permission-groups.ts';
import { permissionCount } from './role-list.ts';
import { type RoleFormInput, useRoleForm } from './use-role-form.ts';

const NAME_MAX = 100;

const COPY_HINT =
  'Ticks the permissions of the role you choose in place of these. Change them before saving; the role you copy from stays as it is.';

/**
 * The limit is a percentage, so a fixed amount has to be converted first: ₹50 off an invoice of
 * ₹400 counts as 12.5%, which is above a limit of 10%.
 */
const LIMITS_HINT =
  'A discount above this limit must be approved by someone else. A fixed-amount discount is compared as a share of the invoice. A refund above this limit must be given by someone with a higher limit.';

/**
 * "none" means no upper limit and is read as null; a role that may not refund at all uses "amount"
 * with 0. `as const` keeps the two values as literal types, so the chosen one fits refundKind.
 */
const REFUND_KINDS = [
  { value: 'amount', label: 'Up to an amount' },
  { value: 'none', label: 'No limit' },
] as const;

type StaffRoleFormProps = RoleFormInput & {
  /**
   * In this component it only disables the save bar; the fields don't depend on it.
   */
  canChange: boolean;
  onCancel: () => void;
  /**
   * Learns whether the form has unsaved changes, not what was typed.
   */
  onDraft: ReportDraft;
  /**
   * The place for the copy section and the limits. The save bar has a place of its own.
   */
  side?: Place;
  saveSide?: Place;
};

/**
 * The form for one role's name, permissions and limits. Pass a new `key` for each role. Otherwise the form would keep what was
 * typed for another role.
 */
export function StaffRoleForm(props: StaffRoleFormProps) {
  const { role, canChange, others, onCancel, onDraft, side, saveSide } = props;
  // Differs for each mounted form, so fields placed elsewhere can't be tied to the wrong one.
  const form = useId();
  // Gets all the props, so the hook and the markup below work from the same role.
  const typing = useRoleForm(props);
  const { values, set, ticks, copied, isChanged, busy } = typing;
  // Runs before the markup and without a condition, as React requires of hooks.
  useDraft(onDraft, isChanged);

  // noValidate turns off the browser's own checks, so a text such as "a tenth" reaches typing.save
  // and its message appears in the save bar. A permission that canGive rejects keeps its box, with
  // a reason for being disabled, so the user still sees that it exists. The copy section is left
  // out when there is no other role, and the refund field is shown only for "amount". The name
  // takes the focus only for a new role.
  return (
    <form id={form} aria-label="Role" noValidate onSubmit={typing.save} className="grid gap-4">
      <SectionCards>
        {others.length > 0 &&
          inSide(
            <Section title="Copy from" hint={<Hint label="copying permissions">{COPY_HINT}</Hint>}>
              <SelectField
                label="Role to copy"
                value={copied.id}
                options={[
                  { value: '', label: role ? 'Keep its own' : 'Start empty' },
                  ...others.map(other => ({ value: other.id, label: `${other.name} · ${permissionCount(other)}` })),
                ]}
                onChange={typing.copy}
              />
              <p role="status" className="text-small text-muted not-empty:mt-2">
                {copied.said}
              </p>
            </Section>,
            side,
          )}
        <Section title="Role">
          <TextField
            label="Name"
            value={values.name}
            maxLength={NAME_MAX}
            autoFocus={!role}
            onChange={event => set({ name: event.target.value })}
          />
        </Section>
        <Section title="Permissions">
          <div className="grid gap-4">
            {PERMISSION_GROUPS.map(({ title, note, permissions }) => (
              <div key={title}>
                <CheckboxGroup
                  legend={title}
                  columns={2}
                  options={permissions.map(([key, label, about]) => ({
                    value: key,
                    label,
                    detail: key,
                    ...(about && { note: about }),
                    ...(!typing.canGive(key) && { disabledReason: 'You don’t hold it, so you can’t give it.' }),
                  }))}
                  selected={ticks.ticked}
                  onChange={ticks.set}
                />
                {note && <p className="mt-1 text-small text-muted">{note}</p>}
              </div>
            ))}
          </div>
        </Section>
        {typing.hasLimits &&
          inSide(
            <Section title="Limits" hint={<Hint label="the limits">{LIMITS_HINT}</Hint>}>
              <div className="grid gap-3">
                <TextField
                  form={form}
                  label="Discount limit (%)"
                  inputMode="decimal"
                  value={values.discount}
                  onChange={event => set({ discount: event.target.value })}
                />
                <ChoiceGroup
                  legend="Refunds"
                  value={values.refundKind}
                  options={REFUND_KINDS}
                  onChange={refundKind => set({ refundKind })}
                />
                {values.refundKind === 'amount' && (
                  <TextField
                    form={form}
                    label="Refund limit (₹)"
                    inputMode="decimal"
                    value={values.refund}
                    onChange={event => set({ refund: event.target.value })}
                  />
                )}
              </div>
            </Section>,
            side,
          )}
      </SectionCards>
      {inSide(
        <SaveBar
          form={form}
          busy={busy}
          dirty={isChanged}
          isNew={!role}
          disabled={!canChange}
          problem={typing.problem}
          onCancel={onCancel}
          onDiscard={typing.discard}
        />,
        saveSide,
      )}
    </form>
  );
}
