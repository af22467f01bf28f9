import { Button, keyHint, mainButton, Notice, sideButton, useLoadPhase } from '@orvane/ui-kit';
import { KeyCap } from '../../keys/key-cap.tsx';
import type { Placing } from './use-save-invoice.ts';

type SaveStepsProps = { placing: Placing; canPrint: boolean; hasCode: boolean };

/** The buttons for saving an invoice, below the error message of the last attempt. */
export function SaveInvoiceButtons({ placing: { save, isSaving, problem }, canPrint, hasCode }: SaveStepsProps) {
  // The buttons are disabled only if a save takes long. Most saves are fast, and rendering disabled buttons would delay them.
  // Pressing a button again during a save has no effect.
  const isLong = ['shown', 'slow'].includes(useLoadPhase(isSaving));
  const isOff = !hasCode || isLong;
  return (
    <div className="grid gap-2 border-t p-3">
      {problem && <Notice tone="problem">{problem}</Notice>}
      <section aria-label="Save invoice" className="grid gap-2">
        {canPrint && (
          <Button
            className={sideButton}
            title={keyHint('Save and print', 'Ctrl+P')}
            aria-keyshortcuts="Control+P"
            disabled={isOff}
            onClick={() => save({ print: true })}
          >
            Save and print <KeyCap>Ctrl+P</KeyCap>
          </Button>
        )}
        <Button
          variant="primary"
          className={mainButton}
          title={keyHint('Save invoice', 'Ctrl+Enter')}
          aria-keyshortcuts="Control+Enter"
          disabled={isOff}
          busy={isLong}
          onClick={() => save()}
        >
          Save invoice <KeyCap>Ctrl+Enter</KeyCap>
        </Button>
      </section>
    </div>
  );
}
