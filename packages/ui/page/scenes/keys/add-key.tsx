/*
 * Tests how the key for adding something behaves when two pages are mounted and one is hidden.
 * Each page notes its own name when its add function runs, so the notes show which page reacted.
 */
import { Button, DateStepper, Dialog, TextField } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { useAddKey } from '../../../src/keys/use-add-key.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

function ListScreen({ name, note }: { name: string; note: SceneLinks['note'] }) {
  const button = useRef<HTMLButtonElement>(null);
  const [dialog, setDialog] = useState(false);
  const add = () => note('added', name);
  // The hook gets the button's ref as well as the function, and a click runs the same function as
  // the key.
  useAddKey(button, add);
  return (
    <div className="flex items-end gap-2">
      <Button ref={button} onClick={add}>
        New {name}
      </Button>
      <TextField label={`Search ${name}`} />
      <DateStepper today="2026-11-08" label={`Day of ${name}`} value="2026-11-08" onChange={() => {}} />
      <Button onClick={() => setDialog(true)}>Open a dialog</Button>
      <Dialog open={dialog} title="A dialog" onClose={() => setDialog(false)}>
        Keys stay here.
      </Dialog>
    </div>
  );
}

/** Two pages that both stay mounted, while only one is visible. */
export const TwoScreens: Scene = {
  shows({ note }) {
    // `hidden` leaves both pages mounted, so the hooks of both keep running. Only the visible page
    // should add something.
    const [shown, setShown] = useState('invoice');
    return (
      <>
        <Button onClick={() => setShown('patient')}>Go to patients</Button>
        {['invoice', 'patient'].map(name => (
          <div key={name} hidden={name !== shown}>
            <ListScreen name={name} note={note} />
          </div>
        ))}
      </>
    );
  },
};
