/*
 * Two scenes show the form hooks at work. The person form edits the first entry of the staff list:
 * `useRecordForm` holds the values, `useDraft` reports to the shell whether they changed, and
 * `useChange` runs the save. The picture scene prints what `usePicture` made of the chosen file.
 */
import { IMAGE_TYPES } from '@orvane/contracts';
import { FileField, SaveBar, TextField } from '@orvane/ui-kit';
import { usePicture } from '../../../src/records/pictures.ts';
import { useAdminData } from '../../../src/records/use-admin-data.ts';
import { useChange } from '../../../src/records/use-change.ts';
import { useRecordForm } from '../../../src/records/use-record-form.ts';
import { useDraft } from '../../../src/saving/use-draft.ts';
import { STAFF } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

function PersonForm({ api, shell }: SceneLinks) {
  const { data, reload, noteFailure } = useAdminData(shell, false, api.listStaff);
  // Before the first read, and for an empty list, there is no first person, so the form starts
  // with empty texts.
  const { id = '', name = '', title } = data?.[0] ?? {};
  const { values, changed, set, discard, settle } = useRecordForm({ name, title: title ?? '' });
  const { submit, busy, problem } = useChange(noteFailure);
  useDraft(shell.reportDraft, changed);
  return (
    <form
      className="grid w-80 gap-3"
      onSubmit={event =>
        submit(event, async () => {
          await api.saveStaff({ id, ...values, staffRoleIds: [] });
          // Runs only if the save didn't throw. The form is told that these values are settled
          // only after `reload` reports success; otherwise `settle` is skipped.
          if (await reload()) settle(values);
        })
      }
    >
      <TextField label="Name" value={values.name} onChange={event => set({ name: event.target.value })} />
      <TextField label="Title" value={values.title} onChange={event => set({ title: event.target.value })} />
      <SaveBar busy={busy} dirty={changed} isNew={false} onDiscard={discard} problem={problem} />
    </form>
  );
}

export const Person: Scene = { answers: { listStaff: STAFF }, shows: PersonForm };

export const Picture: Scene = {
  shows() {
    // The status line puts a problem before a picture, and falls back to 'No picture' when there
    // is neither.
    const { picture, problem, choose } = usePicture();
    return (
      <>
        <FileField label="Logo" accept={IMAGE_TYPES.join()} onFile={choose} />
        <p role="status">{problem ?? (picture ? `${picture.type} ${picture.base64}` : 'No picture')}</p>
      </>
    );
  },
};
