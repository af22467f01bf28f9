import type { SavedVendor } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, FormFoot, Notice, TextField, useKeepDialogOpen } from '@orvane/ui-kit';
import { useState } from 'react';
import { ENTRY_PROBLEMS } from '../../finance/entry-problems.ts';
import { useChange } from '../../records/use-change.ts';
import { orNull } from './equipment-texts.ts';

type OutlabFormProps = {
  api: Pick<Bridge, 'saveVendor'>;
  /**
   * The id of the vendor category for outside labs. If the id is missing, the server still adds the new vendor to this category.
   */
  outlabCategoryId: string | undefined;
  onSaved: (saved: SavedVendor) => void;
  onCancel: () => void;
};

/** A short form for a new outside lab, with its name and phone number. Its other details are added on the screen for vendors. */
export function OutlabForm({ api, outlabCategoryId, onSaved, onCancel }: OutlabFormProps) {
  // A retry after a lost response sends the same id, so that the outside lab isn't made twice.
  const [id] = useState(() => crypto.randomUUID());
  const [name, setName] = useState('');
  const [phone, setPhone] = useState('');
  const { submit, busy, problem, setProblem } = useChange(null, ENTRY_PROBLEMS);
  useKeepDialogOpen(busy);

  async function save() {
    if (name.trim() === '') return setProblem('Enter the outlab’s name.');
    const category = outlabCategoryId === undefined ? {} : { categoryId: outlabCategoryId };
    onSaved(await api.saveVendor({ id, ...category, name: name.trim(), phone: orNull(phone), note: null, retired: false }));
  }
  return (
    <form
      aria-label="Outlab"
      noValidate
      onSubmit={event => {
        // This form can be opened from within another form. React would pass the event on, and submit that form too.
        event.stopPropagation();
        submit(event, save);
      }}
      className="grid gap-4"
    >
      <div className="grid grid-cols-2 items-start gap-3">
        <TextField label="Name" maxLength={120} autoFocus value={name} onChange={event => setName(event.target.value)} />
        <TextField label="Phone" type="tel" maxLength={50} value={phone} onChange={event => setPhone(event.target.value)} />
      </div>
      {problem && <Notice tone="problem">{problem}</Notice>}
      <FormFoot>
        <Button size="sm" type="submit" variant="primary" busy={busy}>
          Save
        </Button>
        <Button size="sm" disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
      </FormFoot>
    </form>
  );
}
