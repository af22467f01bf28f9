/*
 * Draws the flag banner for one invoice and one payment, for a user who may manage payments and
 * for one who may only track invoices. The banner gets its bridge, permissions and sync listener
 * through the provider, not through props.
 */
import type { Permission } from '@orvane/domain';
import { useMemo, useState } from 'react';
import { FlagBanner } from '../../../src/flags/flag-banner.tsx';
import { FlagsProvider } from '../../../src/flags/flags-link.ts';
import { flag } from '../../made-up-flags.ts';
import { idOf } from '../../made-up-lab.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const INVOICE = idOf(1);
const PAYMENT = idOf(2);

function Banner({ api, shell, permissions }: SceneLinks & { permissions: Permission[] }) {
  // The permissions sit in an object so that the button can set an equal but new session. The new
  // identity makes useMemo build a new link, and the provider's consumers render again.
  const [session, setSession] = useState(() => ({ permissions }));
  const link = useMemo(() => ({ api, ...session, onSynced: shell.onSynced }), [api, session, shell]);
  return (
    <FlagsProvider value={link}>
      <button type="button" onClick={() => setSession({ permissions })} className="sr-only">
        The session changes
      </button>
      <FlagBanner ids={[INVOICE, PAYMENT]} timeZone="Asia/Kolkata" />
    </FlagsProvider>
  );
}

const PAYMENTS: Permission[] = ['patient-payments.manage'];
const TRACK: Permission[] = ['patient-invoices.track'];

/**
 * Flags 1 and 2 belong to the two records that the banner asks about. Flag 3 belongs to another
 * record, and flag 4 is already settled.
 */
const answers: Scene['answers'] = {
  listFlags: [
    flag(1, { aggregateId: PAYMENT, detail: { overPaise: 15_000 } }),
    flag(2, { aggregateId: INVOICE, code: 'DISCOUNT_OVER_LIMIT', detail: { discountBp: 1500, limitBp: 1000 } }),
    flag(3, { aggregateId: idOf(99) }),
    flag(4, { aggregateId: INVOICE, settled: { by: null, at: '2026-11-08T05:00:00Z', note: 'Before' } }),
  ],
};

export const MaySettle: Scene = { answers, shows: links => <Banner {...links} permissions={PAYMENTS} /> };
export const MaySee: Scene = { answers, shows: links => <Banner {...links} permissions={TRACK} /> };
