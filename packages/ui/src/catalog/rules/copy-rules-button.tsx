/*
 * Leads from a test's page to the dialog that copies its reference rules. The test itself is taken
 * out of the possible targets, and the dialog is mounted only while it is open, so each opening
 * starts with nothing chosen and no old messages.
 */
import type { CatalogTest } from '@orvane/contracts';
import { isInForce } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { CopyRulesDialog } from './copy-rules-dialog.tsx';
import { takesRules } from './coverage.ts';

type CopyRulesButtonProps = {
  test: CatalogTest;
  tests: readonly CatalogTest[];
  api: Pick<Bridge, 'saveRules' | 'getCatalogTest'>;
  canChange: boolean;
  onCopied: (target: CatalogTest) => void;
  onFailure: (error: unknown) => void;
};

/** This button is shown only if the test has an active rule and the lab has another test. */
export function CopyRulesButton({ test, tests, api, canChange, onCopied, onFailure }: CopyRulesButtonProps) {
  const [isOpen, setOpen] = useState(false);
  const others = tests.filter(({ id }) => id !== test.id);
  // Suggested rules don't count here, nor do rules on hidden or non-numeric parameters, because
  // copyParameters and activeRules would leave the dialog nothing to copy.
  const hasActive = test.content.parameters.some(one => takesRules(one) && one.rules.some(isInForce));
  if (others.length === 0 || !hasActive) return null;
  return (
    <>
      <Button size="sm" disabled={!canChange} onClick={() => setOpen(true)}>
        Copy rules to…
      </Button>
      {isOpen && (
        <CopyRulesDialog
          source={test}
          tests={others}
          api={api}
          onClose={() => setOpen(false)}
          onCopied={onCopied}
          onFailure={onFailure}
        />
      )}
    </>
  );
}
