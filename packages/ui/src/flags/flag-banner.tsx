import type { Flag } from '@orvane/application';
import { canSettleFlag } from '@orvane/domain';
import { Button, classes, Hint, isFocusLost, Section, Surface } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';
import { formatWhen } from '../words/time-text.ts';
import { flagFix } from './flag-fixes.ts';
import { flagText } from './flag-words.ts';
import { SettleFlagDialog } from './settle-flag-dialog.tsx';
import { useRecordFlags } from './use-record-flags.ts';

const TITLE = 'Flags on this record';

type FlagBannerProps = {
  /** The record's id, and the ids of records stored with it, such as an invoice's payments. */
  ids: readonly string[];
  /** The lab's time zone. Without it, the flags don't show when they were raised. */
  timeZone?: string | undefined;
};

/** Shows the open flags of a record, which are warnings that the record broke a rule. Shows nothing if there are none. */
export function FlagBanner({ ids, timeZone }: FlagBannerProps) {
  const { flags, link, settled } = useRecordFlags(ids);
  const [settling, setSettling] = useState<Flag | null>(null);
  const list = useRef<HTMLUListElement>(null);
  useEffect(() => {
    if (!settling) return;
    return () => {
      // When the user marks a flag as settled, its button disappears and loses the focus. The focus then moves to the list of
      // flags.
      if (isFocusLost()) list.current?.focus({ preventScroll: true });
    };
  }, [settling]);
  // Without flags (warnings about a record), the banner is hidden. While the user is settling a flag, the banner stays visible,
  // so that the typed note isn't lost.
  if (!link || (flags.length === 0 && !settling)) return null;
  return (
    <Surface tone="paper" className="border-warn p-3">
      <Section
        title={TITLE}
        hint={
          <Hint label={TITLE}>
            Mark settled only closes the flag. It does not change the record. Fix the record first (each flag’s ⓘ says how), then
            mark it settled.
          </Hint>
        }
      >
        <ul ref={list} tabIndex={-1} className="grid gap-3 outline-none">
          {flags.map(flag => (
            <FlagLine
              key={flag.id}
              flag={flag}
              timeZone={timeZone}
              onSettle={canSettleFlag(link.permissions, flag.area) ? () => setSettling(flag) : undefined}
            />
          ))}
        </ul>
      </Section>
      <SettleFlagDialog
        api={link.api}
        flag={settling}
        onSettled={flag => {
          setSettling(null);
          settled(flag);
        }}
        onCancel={() => setSettling(null)}
      />
    </Surface>
  );
}

type FlagLineProps = { flag: Flag; timeZone: string | undefined; onSettle: (() => void) | undefined };

function FlagLine({ flag, timeZone, onSettle }: FlagLineProps) {
  const { settled } = flag;
  const fix = settled ? null : flagFix(flag.code);
  return (
    <li className="flex flex-wrap items-start gap-x-4 gap-y-1">
      <div className="min-w-56 flex-1 text-small text-muted">
        <p className={classes('text-body', !settled && 'font-bold text-warn')}>{flagText(flag.code, flag.detail)}</p>
        {fix && <p>{fix}</p>}
        {timeZone && <p>Raised {formatWhen(flag.raisedAt, timeZone)}</p>}
        {settled && <p>Settled: {settled.note}</p>}
      </div>
      {!settled && onSettle && (
        <Button size="sm" onClick={onSettle}>
          Mark settled
        </Button>
      )}
    </li>
  );
}
