import { Button, Dialog, FormFoot } from '@orvane/ui-kit';
import type { ReactNode } from 'react';

type LossQuestionProps = {
  open: boolean;
  title: string;
  /** What stays where it is, and keeps what is typed. */
  stay: string;
  onStay: () => void;
  /** What goes on, and loses it. */
  goOn: string;
  onGoOn: () => void;
  children?: ReactNode;
};

/** Asked before a step that loses what is typed. Staying is the main answer everywhere, and has the keyboard. */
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
