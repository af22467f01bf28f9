import type { ReportSetup, SettingsRequest, SettingsResponse } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, Notice, useOnDialogOpened } from '@orvane/ui-kit';
import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { InPageActions } from '../../look/page-slots.tsx';
import { useChange } from '../../records/use-change.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import type { CardLink } from './settings-card.tsx';
import { ComputersCard, LabDetailsCard, TimeZoneAndTurnaroundCard } from './settings-cards.tsx';
import {
  buildComputerSettings,
  fieldsOf,
  findComputerSettingsProblem,
  hasComputerSettingsChanges,
  hasLabDetailsChanges,
  labDetails,
  NO_LAB_NAME,
} from './settings-fields.ts';

/** Which settings the page shows: all of them, only the lab's details and logo, or only the settings of its computers. */
export type SettingsPart = 'all' | 'lab' | 'computers';

type SettingsFormProps = {
  settings: SettingsResponse;
  part: SettingsPart;
  api: Pick<Bridge, 'getSettings' | 'saveSettings'>;
  canChange: boolean;
  /** Resolves to true if the settings were reloaded after the save. */
  onSaved: () => Promise<boolean>;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  letterheads?: CardLink | undefined;
  designs: ReportSetup['letterheadDesigns'];
  /** Cards that have their own save buttons, such as the logo. */
  children?: ReactNode;
};

/** The form for the lab's settings. Its save button is in the page's header. */
export function SettingsForm(props: SettingsFormProps) {
  const { settings, part, api, canChange, onSaved, onDraft, onFailure, letterheads, designs, children } = props;
  const form = useId();
  const read = fieldsOf(settings);
  const { values, changes, set, settle } = useRecordForm(read);
  const { submit, busy, problem, setProblem } = useChange(onFailure);
  const kept = useFocusKeepingProps(busy);
  const [isSaved, setSaved] = useState(false);
  useOnDialogOpened(() => setSaved(false));
  const typedSinceSent = useRef(false);
  const refusal = useRef<HTMLDivElement>(null);
  const [attempts, setAttempts] = useState(0);
  // The user may have scrolled down. So the error message gets the focus, which scrolls it into view.
  useEffect(() => {
    if (attempts > 0) refusal.current?.focus();
  }, [attempts]);

  const hasDetails = part !== 'computers' && hasLabDetailsChanges(changes);
  const hasComputers = part !== 'lab' && hasComputerSettingsChanges(changes, read);
  useDraft(onDraft, hasDetails || hasComputers);

  function change(patch: Partial<typeof values>) {
    typedSinceSent.current = true;
    setSaved(false);
    set(patch);
  }

  function stop(): string | null {
    if ((hasDetails || part === 'lab') && values.labName.trim() === '') return NO_LAB_NAME;
    return part === 'lab' ? null : findComputerSettingsProblem(values);
  }

  function bodyOver(now: SettingsResponse): SettingsRequest {
    const sent = part === 'lab' ? {} : changes;
    return {
      ...buildComputerSettings(values, sent, now),
      ...((hasDetails || part === 'lab') && { labDetails: labDetails(changes, read, now) }),
    };
  }

  async function save(event: FormEvent) {
    setSaved(false);
    await submit(event, async () => {
      typedSinceSent.current = false;
      const problem = stop();
      if (problem !== null) return setProblem(problem);
      // The changes are merged into the server's current settings, because another administrator may have changed some since the
      // form was loaded.
      await api.saveSettings(bodyOver(await api.getSettings()));
      setSaved(!typedSinceSent.current);
      if (await onSaved()) settle(values);
    });
    setAttempts(count => count + 1);
  }

  const fields = { values, onChange: change };
  return (
    <>
      <InPageActions>
        <span role="status" className="text-small text-muted">
          {problem ? 'Couldn’t save: see below' : isSaved && 'Saved'}
        </span>
        <span {...kept}>
          <Button form={form} type="submit" size="sm" variant="primary" busy={busy} disabled={!canChange}>
            Save settings
          </Button>
        </span>
      </InPageActions>
      {problem && (
        <div ref={refusal} tabIndex={-1} className="outline-none">
          <Notice tone="problem">{problem}</Notice>
        </div>
      )}
      {isSaved && !problem && <Notice>Settings saved.</Notice>}
      <div className="gap-3 xl:columns-2">
        <form id={form} aria-label="Settings" noValidate onSubmit={save} className="contents">
          {part !== 'computers' && <LabDetailsCard {...fields} letterheads={letterheads} designs={designs} />}
          {part !== 'lab' && (
            <>
              <ComputersCard {...fields} />
              <TimeZoneAndTurnaroundCard {...fields} />
            </>
          )}
        </form>
        {children}
      </div>
    </>
  );
}
