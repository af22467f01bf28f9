import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

type LossQuestionProps = {
  open: boolean;
  title: string;
  /** The label of the button that cancels the action and keeps the typed text. */
  stay: string;
  onStay: () => void;
  /** The label of the button that discards the typed text and continues. */
  goOn: string;
  onGoOn: () => void;
  children?: ReactNode;
};

/** Asks before an action that would discard typed text. The button that cancels the action is the main one and has the focus. */
export function LossQuestion({ open, title, stay, onStay, goOn, onGoOn, children }: LossQuestionProps) {
  return (
    <Dialog open={open} title={title} onClose={onStay}>
      <div className="grid gap-5">
        {children}
        <FormFoot>
          <Button size="sm" variant="primary" data-autofocus="" onClick={onStay}>
            {stay}
          </Button>
          <Button size="sm" onClick={onGoOn}>
            {goOn}
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}
