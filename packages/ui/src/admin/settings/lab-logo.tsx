import { IMAGE_TYPES, type Image } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, FileField, Notice } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { usePicture } from '../../records/pictures.ts';
import { useChange } from '../../records/use-change.ts';
import { SettingsCard } from './settings-card.tsx';

const LOGO_HINT = 'Shown beside the lab name at the top of the app and on the login screen, and printed on the letterhead.';

type LabLogoProps = {
  logo: Image | null;
  api: Pick<Bridge, 'setLabLogo'>;
  canChange: boolean;
  onSaved: () => void;
  onFailure: (error: unknown) => void;
};

/** The card for the lab's logo. It has its own save button, apart from the other settings. */
export function LabLogo({ logo, api, canChange, onSaved, onFailure }: LabLogoProps) {
  const { picture, problem: refusedFile, choose } = usePicture();
  const { run, busy, problem } = useChange(onFailure);
  const kept = useFocusKeepingProps(busy);
  // The number of saves, used as the React key of the file field. A new field forgets the old file's name, and accepts the same
  // file again.
  const [saves, setSaves] = useState(0);
  const [done, setDone] = useDoneMessage();
  const shown = picture ?? logo;

  const save = (image: Image | null, words: string) =>
    run(async () => {
      setDone(null);
      await api.setLabLogo(image);
      choose(null);
      setSaves(count => count + 1);
      setDone(words);
      onSaved();
    });

  return (
    <SettingsCard title="Lab logo" hint={LOGO_HINT}>
      {shown ? (
        <img
          src={`data:${shown.type};base64,${shown.base64}`}
          alt={picture ? 'Chosen logo' : 'Lab logo'}
          // The logo has a light background in the dark theme too, as on paper.
          className="max-h-30 max-w-full justify-self-start scheme-light rounded-tag border bg-paper object-contain p-2"
        />
      ) : (
        <p className="text-muted">No logo is set.</p>
      )}
      <FileField
        key={saves}
        label="Choose a logo (PNG or JPEG, up to 1 MB)"
        accept={IMAGE_TYPES.join(',')}
        onFile={file => {
          setDone(null);
          choose(file);
        }}
      />
      {refusedFile && <Notice tone="problem">{refusedFile}</Notice>}
      <div {...kept} className="flex flex-wrap gap-2">
        <Button size="sm" disabled={!canChange || busy || !picture} onClick={() => save(picture, 'Logo saved.')}>
          Save logo
        </Button>
        {logo && (
          <Button size="sm" disabled={!canChange || busy} onClick={() => save(null, 'Logo removed.')}>
            Remove logo
          </Button>
        )}
      </div>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {done && (
        <p role="status" className="font-semibold">
          {done}
        </p>
      )}
    </SettingsCard>
  );
}
