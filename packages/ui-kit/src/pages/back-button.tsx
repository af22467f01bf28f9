import { Button } from '../buttons/button.tsx';
import { keyHint } from '../dialogs/key-hint.ts';

export type BackTarget = {
  /** Shown as the tooltip and announced by screen readers. The button itself shows only "Back". */
  label: string;
  onBack: () => void;
  /** Shows Esc as the shortcut. The screen itself must handle the key. */
  escape?: boolean;
};

export function BackButton({ back }: { back: BackTarget }) {
  return (
    <Button
      size="sm"
      aria-label={back.label}
      aria-keyshortcuts={back.escape ? 'Escape' : undefined}
      title={back.escape ? keyHint(back.label, 'Esc') : back.label}
      onClick={back.onBack}
      className="font-bold text-accent!"
    >
      <LeftArrow />
      <span aria-hidden="true">Back</span>
    </Button>
  );
}

export function LeftArrow({ small = false }: { small?: boolean }) {
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 16 16"
      className={`fill-none stroke-current ${small ? 'size-3 stroke-2' : 'size-4 stroke-[2.4]'}`}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      <path d="M13.5 8h-11M7 3.5 2.5 8 7 12.5" />
    </svg>
  );
}
