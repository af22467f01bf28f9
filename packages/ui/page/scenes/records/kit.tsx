/*
 * Two scenes exercise the shared record tools against made-up answers. Both read through
 * `useAdminData`, whose `canChange` governs the editing controls and whose `reload` is called
 * after a change. In the staff list, a press only puts a confirmation into state, and the request
 * is made by its `run`. In the tag list, `InlineList` works on a draft, which `check` tests and
 * `save` sends.
 */
import { Button, Section } from '@orvane/ui-kit';
import { useState } from 'react';
import { PageActionsProvider, usePageActions } from '../../../src/look/page-slots.tsx';
import { CellChoice, CellText } from '../../../src/records/cells.tsx';
import { ChangesOff } from '../../../src/records/changes-off.tsx';
import { type ChangeConfirmation, ConfirmChange } from '../../../src/records/confirm-change.tsx';
import { InlineList } from '../../../src/records/inline-list.tsx';
import { LoadProblem } from '../../../src/records/load-problem.tsx';
import { useAdminData } from '../../../src/records/use-admin-data.ts';
import { INVOICING_SETUP, STAFF } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/** A minimal page for records on the server, with every kind of change. */
function People({ api, shell, note }: SceneLinks) {
  // Passed on to `useAdminData`, so the first button switches between an online and an offline
  // login while the list stays mounted.
  const [offline, setOffline] = useState(false);
  const { data, problem, changesOff, canChange, reload, noteFailure } = useAdminData(shell, offline, api.listStaff);
  // Null means that no change is waiting for confirmation, and `onClose` sets it back to null.
  const [confirmation, setConfirmation] = useState<ChangeConfirmation | null>(null);
  // Builds the changes for one person. The keys double as button texts and as the start of each
  // `aria-label`, so renaming a key also changes the name by which a button is found. The buttons
  // follow the order of the keys.
  const ask = (id: string, name: string) => ({
    deactivate: () =>
      setConfirmation({
        title: `Deactivate ${name}?`,
        explanation: 'They can’t log in any more. What they did stays.',
        confirmLabel: 'Deactivate',
        needsReason: true,
        danger: true,
        // The id is fixed when the button is pressed, so reading the list again while the dialog
        // is open doesn't change whom the request is about.
        run: reason => api.deactivateStaff(id, reason),
      }),
    reset: () =>
      setConfirmation({
        title: `Reset the password of ${name}?`,
        explanation: 'They get a temporary one, and choose their own when they log in.',
        confirmLabel: 'Reset password',
        needsReason: true,
        run: reason => api.resetPassword(id, reason),
      }),
    remove: () =>
      setConfirmation({
        title: `Remove ${name} from this lab?`,
        explanation: 'They stay in the company’s other labs.',
        confirmLabel: 'Remove',
        needsReason: false,
        danger: true,
        // Takes no reason, in line with `needsReason: false` above.
        run: () => api.removeStaffFromLab(id),
      }),
  });
  return (
    <Section
      title="People"
      actions={
        <>
          <Button size="xs" onClick={() => setOffline(!offline)}>
            {offline ? 'Log in online' : 'Log in offline'}
          </Button>
          <Button size="xs" onClick={reload}>
            Read again
          </Button>
        </>
      }
    >
      <div className="grid gap-3">
        <ChangesOff cause={changesOff} what="Staff" onRetry={reload} />
        <LoadProblem problem={problem} onRetry={reload} />
        <ul aria-label="People" className="grid gap-2">
          {data?.map(({ id, name }) => (
            <li key={id} className="flex items-center gap-2">
              <span className="w-40">{name}</span>
              {Object.entries(ask(id, name)).map(([step, press]) => (
                <Button key={step} size="xs" disabled={!canChange} onClick={press} aria-label={`${step} ${name}`}>
                  {step}
                </Button>
              ))}
            </li>
          ))}
        </ul>
      </div>
      <ConfirmChange
        confirmation={confirmation}
        onClose={() => setConfirmation(null)}
        onDone={() => {
          // Noted before the new read starts, so 'done' marks the change itself and not the
          // refreshed list.
          note('done');
          // `data` still holds the staff as they were before the change, so they have to be read
          // again.
          reload();
        }}
        onDraft={shell.reportDraft}
        onFailure={noteFailure}
      />
    </Section>
  );
}

export const Changes: Scene = { answers: { listStaff: STAFF }, shows: People };

/**
 * The draft for a new tag. It has the same fields that `fromRow` picks from an existing tag, so
 * `fields`, `check` and `save` can handle both kinds.
 */
const BLANK = { name: '', hidden: false };

function Tags({ api, shell, heading }: SceneLinks & { heading: boolean }) {
  const { data, problem, changesOff, canChange, reload, noteFailure } = useAdminData(shell, false, api.getInvoicingSetup);
  // Called even when `heading` is false, because a hook can't be called conditionally. The result
  // is used only when `heading` is true.
  const actions = usePageActions();
  // Holds no list until the first read gives data, so only the banners can show before that.
  // `save` adds an `id` just for an existing tag: a new draft is sent as `{ name, hidden }`,
  // because spreading undefined adds nothing. `check` trims the name, so a name of only spaces is
  // refused too.
  const list = data && (
    <InlineList
      label="Tags"
      rows={data.tags}
      readRows={async () => (await api.getInvoicingSetup()).tags}
      rowKey={tag => tag.id}
      columns={[
        { key: 'name', header: 'Name', cell: tag => tag.name, sortValue: tag => tag.name },
        { key: 'offered', header: 'Offered', width: 140, cell: tag => (tag.hidden ? 'Hidden' : 'Shown') },
      ]}
      addLabel="Add tag"
      newLabel="New tag"
      empty="No tags yet."
      canChange={canChange}
      blank={BLANK}
      fromRow={({ name, hidden }) => ({ name, hidden })}
      fields={(draft, set) => ({
        name: <CellText label="Name" value={draft.name} onChange={event => set({ name: event.target.value })} />,
        offered: (
          <CellChoice
            label="Offered"
            value={draft.hidden ? 'hidden' : 'shown'}
            options={[
              { value: 'shown', label: 'Shown' },
              { value: 'hidden', label: 'Hidden' },
            ]}
            onChange={value => set({ hidden: value === 'hidden' })}
          />
        ),
      })}
      check={draft => (draft.name.trim() === '' ? 'Enter the name.' : null)}
      save={(draft, tag) => api.saveTag({ ...(tag && { id: tag.id }), ...draft })}
      onSaved={reload}
      onFailure={noteFailure}
      onDraft={shell.reportDraft}
    />
  );
  // With `heading`, the holder in the section's heading and the provider around the list belong
  // together: the list gets `actions.node` from the same `usePageActions` call that made the
  // holder.
  return (
    <Section title="Tags" actions={heading && actions.holder}>
      <div className="grid gap-3">
        <ChangesOff cause={changesOff} what="Tags" onRetry={reload} />
        <LoadProblem problem={problem} onRetry={reload} />
        {heading ? <PageActionsProvider value={actions.node}>{list}</PageActionsProvider> : list}
      </div>
    </Section>
  );
}

export const List: Scene = { answers: { getInvoicingSetup: INVOICING_SETUP }, shows: links => <Tags {...links} heading /> };
/**
 * Spreads `List` to keep its answers, and replaces only `shows`.
 */
export const ListWithoutHeading: Scene = { ...List, shows: links => <Tags {...links} heading={false} /> };
