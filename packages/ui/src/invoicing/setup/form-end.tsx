import { Button, Notice } from '@orvane/ui-kit';

type FormEndProps = { problem: string | null; busy: boolean; onClose: () => void };

/** The foot of a setup form that stands alone in one column. */
export const FormEnd = ({ problem, busy, onClose }: FormEndProps) => (
  <>
    {problem && <Notice tone="problem">{problem}</Notice>}
    <div className="flex gap-2">
      <Button variant="primary" type="submit" busy={busy}>
        Save
      </Button>
      <Button onClick={onClose}>Cancel</Button>
    </div>
  </>
);
