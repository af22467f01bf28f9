import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import type { UnitQuestion } from './changed-units.ts';

type UnitQuestionDialogProps = {
  question: UnitQuestion;
  /** `isSameUnit` is null if the user cancels. */
  onAnswer: (isSameUnit: boolean | null) => void;
};

/** Asks whether a changed unit is really another one. The parameter's reference rules then no longer hold. */
export const UnitQuestionDialog = ({ question: { change, codes }, onAnswer }: UnitQuestionDialogProps) => (
  <Dialog open title="Is this another unit?" width="md" onClose={() => onAnswer(null)}>
    <div className="grid gap-4">
      <p className="font-semibold wrap-anywhere">
        {codes.join(', ')}: {change}
      </p>
      <p>If so, the reference rules become suggestions. They flag no results until someone has checked and saved them.</p>
      <FormFoot>
        <Button size="sm" data-autofocus="" onClick={() => onAnswer(null)}>
          Cancel
        </Button>
        <Button size="sm" onClick={() => onAnswer(false)}>
          Another unit
        </Button>
        <Button size="sm" onClick={() => onAnswer(true)}>
          The same unit, spelled differently
        </Button>
      </FormFoot>
    </div>
  </Dialog>
);
