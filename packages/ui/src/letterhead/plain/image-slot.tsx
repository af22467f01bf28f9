import { IMAGE_TYPES, type ReportSetup } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, FileField, Notice } from '@orvane/ui-kit';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { usePicture } from '../../records/pictures.ts';
import { useChange } from '../../records/use-change.ts';

type ImageSlotProps = {
  slot: 'header' | 'footer';
  title: string;
  /** Whether the lab has saved a picture for this header or footer. */
  onFile: boolean;
  canChange: boolean;
  api: Pick<Bridge, 'setLetterheadImage'>;
  /** Receives the report setup that the server returned. */
  onSaved: (setup: ReportSetup) => void;
  onFailure: (error: unknown) => void;
};

/** Lets the user choose, save or remove the picture at the top or bottom of every report. */
export function ImageSlot({ slot, title, onFile, canChange, api, onSaved, onFailure }: ImageSlotProps) {
  const { picture, problem: pictureProblem, choose } = usePicture();
  const { run, busy, problem } = useChange(onFailure);
  const kept = useFocusKeepingProps(busy, 'input');
  const [outcome, setOutcome] = useDoneMessage();

  const change = (image: typeof picture, done: string) =>
    run(async () => {
      setOutcome(null);
      onSaved(await api.setLetterheadImage(slot, image));
      setOutcome(`${title} ${done}.`);
    });

  return (
    <div {...kept} className="grid justify-items-start gap-2">
      <FileField
        label={`${title} (PNG or JPEG, up to 1 MB)`}
        accept={IMAGE_TYPES.join(',')}
        className="w-full"
        onFile={file => {
          setOutcome(null);
          choose(file);
        }}
      />
      {pictureProblem && <Notice tone="problem">{pictureProblem}</Notice>}
      {picture && (
        <img
          src={`data:${picture.type};base64,${picture.base64}`}
          alt={`${title} preview`}
          // The preview has a light background in the dark theme too, because the picture is printed on paper.
          className="max-h-40 max-w-full scheme-light rounded-tag border bg-paper object-contain"
        />
      )}
      <p className="text-small text-muted">{onFile ? `A ${slot} image is on file.` : `No ${slot} image on file.`}</p>
      <div className="flex flex-wrap gap-2">
        <Button size="sm" disabled={!canChange || busy || !picture} onClick={() => change(picture, 'saved')}>
          Save {slot} image
        </Button>
        {onFile && (
          <Button size="sm" disabled={!canChange || busy} onClick={() => change(null, 'removed')}>
            Remove {slot} image
          </Button>
        )}
      </div>
      {problem && <Notice tone="problem">{problem}</Notice>}
      {outcome && (
        <p role="status" className="font-semibold">
          {outcome}
        </p>
      )}
    </div>
  );
}
