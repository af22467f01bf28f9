// The application's frame with made-up pages. Each page has a text box, shortcut keys, and buttons that open other pages.
import type { ConflictItem, Flag } from '@orvane/application';
import type { LabChoice, SessionUser } from '@orvane/contracts';
import { ALL_PERMISSIONS } from '@orvane/domain';
import { Button, Dialog, KeptRow, KeyBar, Page, TextField } from '@orvane/ui-kit';
import { useContext, useEffect, useMemo, useState } from 'react';
import { ThisComputerContext } from '../../../src/access/this-computer.ts';
import { useKeepPermissionsWhileTyping } from '../../../src/access/use-keep-permissions-while-typing.ts';
import { AppShell } from '../../../src/frame/app-shell.tsx';
import type { DrawScreen, Screens } from '../../../src/frame/screen-registry.tsx';
import { isAway, shownWhere } from '../../../src/menu/away.ts';
import { SCREEN_LABELS, type ScreenId } from '../../../src/menu/screen-table.ts';
import type { CounterLink, OpenTarget, ShellLink } from '../../../src/menu/shell-link.ts';
import { useDraft } from '../../../src/saving/use-draft.ts';
import type { Answers } from '../../made-up-bridge.ts';
import { dayPage } from '../../made-up-invoices.ts';
import { idOf, listedPatient, NOT_ALL_SENT } from '../../made-up-lab.ts';
import { discountRequest } from '../../made-up-money.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/** A table with 1,000 cells, as large as the lab's lists. */
const Cells = () => (
  <table>
    <tbody>
      {Array.from({ length: 100 }, (_, row) => (
        <tr key={row}>
          {Array.from({ length: 10 }, (_, column) => (
            <td key={column}>{`${row}, ${column}`}</td>
          ))}
        </tr>
      ))}
    </tbody>
  </table>
);

/**
 * The link is one of two kinds, so the page has to check for a method that only one of them has.
 */
type MadeUpScreenProps = {
  id: ScreenId;
  shell: ShellLink | CounterLink;
  target: OpenTarget | undefined;
  note: SceneLinks['note'];
  cells: boolean;
};

/**
 * Stands in for every page of the application. It reports through "note" what reaches it from the
 * frame, and its buttons call the link as real pages would, so a test can follow both directions.
 */
function MadeUpScreen({ id, shell, target, note, cells }: MadeUpScreenProps) {
  const [typed, setTyped] = useState('');
  const openRow = useContext(KeptRow);
  const title = SCREEN_LABELS[id];
  // The page has a draft as long as the text box isn't empty. Clearing the text ends the draft.
  useDraft(shell.reportDraft, typed !== '');
  // Runs when the page is mounted, not at each render. A second "opened" with the same id
  // therefore shows that the page was mounted again or got another "note".
  useEffect(() => note('opened', id), [id, note]);
  // The arrow function hands the result of onSynced to React as the effect's cleanup. Adding
  // braces without a return would lose it, and old listeners could pile up.
  useEffect(() => shell.onSynced(() => note('heard a sync', id)), [shell, id, note]);
  useEffect(() => {
    // The check narrows the link to the kind that has this method. With the other kind the effect
    // does nothing and has no cleanup. The patient can be missing, and then the note has no name.
    if ('onNewPatientInvoiceAsked' in shell) return shell.onNewPatientInvoiceAsked(patient => note('new invoice', patient?.name));
  }, [shell, note]);
  return (
    <Page title={title} actions={<Button size="sm">Export {title}</Button>} toolbar={<span>Toolbar of {title}</span>}>
      <KeyBar
        keys={[
          { key: 'Ctrl+N', text: `New in ${title}` },
          { key: '↑ ↓', text: 'Move' },
        ]}
      />
      <div className="grid max-w-100 gap-3">
        <TextField
          label={`Note in ${title}`}
          value={typed}
          onChange={event => setTyped(event.target.value)}
          onBlur={() => note('left', id)}
        />
        {target && <p>Opened with {JSON.stringify(target)}</p>}
        <Button onClick={() => shell.openTarget({ kind: 'patient-invoice', id: idOf(7), number: 'R1-081126-1432-007' })}>
          Open an invoice
        </Button>
        <Button onClick={() => shell.openTarget({ kind: 'patient', id: idOf(8), name: 'Asha Pillai' })}>Open a patient</Button>
        <Button
          onClick={() =>
            shell.openNewPatientInvoice({
              id: idOf(8),
              name: 'Asha Pillai',
              phone: null,
              sex: 'female',
              age: { value: 34, unit: 'years' },
            })
          }
        >
          Invoice for Asha
        </Button>
        <Button onClick={() => openRow.note(idOf(9))}>Choose another row</Button>
        <Button onClick={() => shell.reportReadProblem(true)}>Fail to read</Button>
      </div>
      <p className="text-end">
        <Button>Last column</Button>
      </p>
      {cells && <Cells />}
    </Page>
  );
}

/**
 * Takes the ids from SCREEN_LABELS, so a page added to that table gets a made-up page here without
 * further work. Each call creates new draw functions, even for the same ids.
 */
function screensWith(note: SceneLinks['note'], cells: boolean): Screens {
  const screens: Partial<Record<ScreenId, DrawScreen>> = {};
  for (const id of Object.keys(SCREEN_LABELS) as ScreenId[]) {
    screens[id] = (shell, target) => <MadeUpScreen id={id} shell={shell} target={target} note={note} cells={cells} />;
  }
  return screens;
}

/**
 * The lab that every scene starts in. The other lab can be picked only in scenes that list it.
 */
const HOME = { id: 'kayal', name: 'Kayal Diagnostics' };
const OTHER = { id: 'hills', name: 'Kayal Diagnostics and Imaging, High Range Collection Centre' };

/**
 * A refused refund of 50,000 paise, which is ₹500. It has the same code as the flags below, so the
 * trouble scene shows one cause in two places.
 */
const REFUSED_REFUND: ConflictItem = {
  id: idOf(9),
  kind: 'refused',
  author: 'Meera Nair',
  occurredAt: '2026-11-08T04:30:00.000Z',
  invoicing: {
    refused: 'patient-refund',
    patientInvoiceNumber: 'R1-081126-1432-007',
    amountPaise: 50_000,
    reasonCode: 'PATIENT_REFUND_OVER_LIMIT',
  },
};

const flag = (number: number): Flag => ({
  id: idOf(number),
  code: 'PATIENT_REFUND_OVER_LIMIT',
  area: 'money',
  aggregateType: 'patient-refund',
  aggregateId: idOf(number),
  detail: {},
  raisedAt: '2026-11-08T04:30:00.000Z',
  settled: null,
});

/**
 * Everything is optional, and a scene with no fields is a user with all permissions in the home
 * lab. Giving "user" also removes the labs page, whichever of its fields are set.
 */
type ShellScene = {
  user?: Partial<SessionUser>;
  labName?: string;
  labs?: readonly LabChoice[];
  answers?: Answers;
  cells?: boolean;
};

/**
 * What a test removes from the session: "login" ends the login on the server, and a list leaves the user only these permissions.
 */
type Lost = 'login' | readonly string[];

/**
 * Builds one scene with its own acting lab, and a component that plays the part of the application
 * around AppShell. The made-up answers and the component share the variable "acting": one writes
 * it and the other reads it.
 */
function shell({ user, labName = HOME.name, labs = [HOME], answers = {}, cells = false }: ShellScene): Scene {
  // Plays the server's memory of the chosen lab. Picking "hills" makes pickLab store that id, and
  // onLabPicked then copies it into the state, so the answer has to come before the callback. As
  // it lives outside the component, the choice survives when the scene is mounted again.
  let acting = HOME.id;
  function InShell({ api, note }: SceneLinks) {
    // The function form builds the pages only once. Calling screensWith at each render would give
    // the frame new draw functions every time.
    const [allScreens, setScreens] = useState(() => screensWith(note, cells));
    const [actingLabId, setActingLabId] = useState<string | null>(acting);
    const [permissions, setPermissions] = useState<readonly string[]>(ALL_PERMISSIONS);
    useEffect(() => {
      // A list replaces the permissions and isn't subtracted from them, and an event without a
      // detail leaves none. CustomEventInit is used as the type because its detail is optional, so
      // the function is accepted as a plain event listener.
      const lose = ({ detail }: CustomEventInit<Lost>) =>
        detail === 'login' ? setActingLabId(null) : setPermissions(detail ?? []);
      window.addEventListener('session-loses', lose);
      return () => window.removeEventListener('session-loses', lose);
    }, []);
    const [hasDraft, setHasDraft] = useState(false);
    // The scene's own fields come last and win. Where a scene sets permissions, a list sent by
    // "session-loses" therefore has no effect. LongNames sets only a name, so there the list does
    // apply.
    const session = { staffId: idOf(1), name: 'Anjali Varkala', permissions, pinSet: true, offline: false, ...user };
    // The frame reports drafts through onDraft, and that value comes back here. AppShell gets this
    // person, not the raw session.
    const person = useKeepPermissionsWhileTyping(session, hasDraft);
    // Keeps the same set of pages until the lab or the pages change. "user" isn't a dependency
    // because it is fixed when the scene is built.
    const shown = useMemo(() => {
      // Takes the labs page out of the set. Only scenes without a "user" keep it.
      const { labs: _, ...labScreens } = allScreens;
      return shownWhere(isAway({ actingLabId, homeLabId: HOME.id }), user ? labScreens : allScreens);
    }, [actingLabId, allScreens]);
    return (
      <ThisComputerContext value={{ labName, computerName: 'FRONT-1', appVersion: '1.4.1', refresh: () => note('refresh') }}>
        <AppShell
          api={api}
          user={person}
          lockMinutes={5}
          screens={shown}
          labels={SCREEN_LABELS}
          manualRelease
          labs={labs}
          actingLabId={actingLabId}
          homeLabId={HOME.id}
          onDraft={setHasDraft}
          onLabPicked={async () => {
            note('onLabPicked');
            // Reads the lab that pickLab stored. After a lost login, when the id is null, this is
            // also what sets a lab again.
            setActingLabId(acting);
          }}
          onLock={hasDraft => note('onLock', hasDraft())}
          onLogout={() => note('onLogout')}
          onPinSet={() => {
            note('onPinSet');
            // A changed session creates new page components, as in the real application.
            setScreens(screensWith(note, cells));
          }}
          onSynced={() => note('onSynced')}
          patientView={({ name }, close) => (
            <Dialog open title={name} onClose={close}>
              Their record
            </Dialog>
          )}
        />
      </ThisComputerContext>
    );
  }
  // Answers that the frame and its pages get unless a scene says otherwise. A scene replaces whole
  // entries: its own listPatients takes the place of the empty list here.
  const usual: Answers = {
    updateStatus: {
      state: 'none',
      appName: 'Orvane',
      platform: null,
      version: null,
      progress: 0,
      failure: null,
      required: false,
    },
    pickLab: labId => {
      acting = labId;
    },
    listDiscountRequests: [discountRequest(7)],
    cashMismatches: [],
    pendingCatalogTestUpdateReviewCount: 12,
    workInvoiceList: dayPage([]),
    openWorkInvoices: [],
    listPatients: [],
    listPatientInvoices: [],
    setPin: undefined,
  };
  return { whole: 'page', answers: { ...usual, ...answers }, shows: InShell };
}

/**
 * The user has all permissions and two labs to choose from, and keeps the labs page.
 */
export const Manager = shell({ labs: [HOME, OTHER] });
/** A user who only has the Finance group. The day book opens first. */
export const Accounts = shell({ user: { permissions: ['voucher-entries.manage'], name: 'Suresh Vettath' } });
/** A user who may read patients but doesn't have the patients page. */
export const Collector = shell({
  user: { permissions: ['patients.read', 'work-invoice-list.view', 'lab-test-samples.manage'], name: 'Jomon Elavan' },
});
export const Printer = shell({ user: { permissions: ['patient-invoice-reports.print', 'patients.read'] } });
export const SetupOnly = shell({ user: { permissions: ['lab-settings.manage'] } });
/**
 * The worst start: no permissions, no PIN and no connection.
 */
export const Nobody = shell({ user: { permissions: [], pinSet: false, offline: true } });
/**
 * Long words without a space test the width of the frame. The list of labs is empty here, so it
 * doesn't even hold the home lab.
 */
export const LongNames = shell({
  labName: 'Thiruvananthapuramdistrict Cooperative Diagnostics and Research Laboratory',
  user: { name: 'Dr Venkatanarasimharajuvaripeta Subrahmanyan' },
  labs: [],
  answers: {
    listPatients: [
      listedPatient(21, 'Asha Pillai'),
      listedPatient(22, 'Venkatanarasimharajuvaripeta Subrahmanyan Lakshminarayanan Pillai', {
        sex: 'male',
        age: { value: 8, unit: 'months' },
      }),
      listedPatient(23, 'Pillai', { phone: null }),
    ],
  },
});
/**
 * Three signs of trouble at once: changes that weren't all sent, a refused refund and two flags.
 */
export const InTrouble = shell({
  labs: [HOME, OTHER],
  answers: { syncStatus: NOT_ALL_SENT, listConflicts: [REFUSED_REFUND], listFlags: [flag(31), flag(32)] },
});

/** For a benchmark: the same table inside the application's frame and on its own. */
export const FullTables = shell({ cells: true });
export const BareTable: Scene = {
  // The counter is the table's key, so each press throws the old table away and builds all 1,000
  // cells again. Without the key, React would keep the existing cells and the measurement would
  // mean little.
  shows: function Bare() {
    const [drawn, setDrawn] = useState(0);
    return (
      <>
        <Button onClick={() => setDrawn(drawn + 1)}>Draw again</Button>
        <Cells key={drawn} />
      </>
    );
  },
};
