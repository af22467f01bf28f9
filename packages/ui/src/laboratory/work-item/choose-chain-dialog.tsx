/*
 * Lets the user settle a test that was split between two computers. The dialog reads the test by
 * its id and draws one `Work` for each chain, handing it the button that chooses this chain. A
 * choice is sent with the id of the chain's head, and the caller hears of it only once the request
 * has succeeded. Failures of reading and of choosing are put into words by the same table and
 * shown in the same place.
 */
import type { ChainView, LabTestView } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { Button, Dialog, FormFoot, Notice, Surface, Table, Td } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { useAnswer } from '../../reading/use-answer.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { problemOf } from '../../words/desk-problems.ts';
import type { RefusalWords } from '../../words/refusal.ts';
import { formatWhen } from '../../words/time-text.ts';
import { isInChain, nameIn, staffAndTimeOfStep, stepWords } from './test-steps.ts';

const PROBLEMS: RefusalWords = {
  OFFLINE: 'Choosing needs the network. Connect this computer and try again.',
  NEEDS_ONLINE_LOGIN: 'Choosing needs an online login. Log in again while connected, then choose.',
  FORBIDDEN: 'Choosing which work stands needs lab-test-results.approve. Ask your administrator.',
  TEST_NOT_SPLIT: 'This test is no longer split: a choice was made. Close this to see what stands.',
  NOT_A_CHAIN_HEAD: 'More work reached this test since it was shown. Close this and open it again.',
  NOT_FOUND: 'The server does not have this test yet. Let this computer sync, then try again.',
};

/**
 * Defined outside the component, so both hooks' errors get the same wording and the function stays
 * the same from one render to the next.
 */
const problemWords = (error: unknown) => problemOf(error, PROBLEMS);

type ChooseChainDialogProps = {
  api: Pick<Bridge, 'test' | 'chooseChain'>;
  labTestId: string;
  timeZone: string;
  /** Called after the server has accepted the choice. This computer shows the choice only after a later sync. */
  onChosen: () => void;
  /**
   * Called by the Close button and when the dialog itself asks to be closed. Nothing is sent.
   */
  onCancel: () => void;
};

/** Shows the work that two computers did on the same test without knowing of each other. The user chooses which work to keep. */
export function ChooseChainDialog({ api, labTestId, timeZone, onChosen, onCancel }: ChooseChainDialogProps) {
  // `view` is empty until the test has been read, and stays so if reading fails. The dialog is
  // drawn anyway, with a general title and no work to choose from.
  const { answer: view, refusal } = useAnswer(labTestId, () => api.test(labTestId));
  const { busy, problem: notChosen, run } = useAttempt(problemWords);
  // A failed choice takes precedence over a failed reading. Without either the value is false, and
  // no notice is drawn.
  const problem = notChosen ?? (refusal !== null && problemWords(refusal));

  // `onChosen` comes after the `await`, so a refused choice never reaches it. While `busy` is set,
  // the buttons for choosing and closing are disabled, which keeps a second choice from being sent
  // alongside the first.
  const choose = (headId: string) =>
    run(async () => {
      await api.chooseChain(labTestId, headId);
      onChosen();
    });

  return (
    <Dialog
      open
      title={view ? `${view.test.shortCode}: worked on two computers` : 'Worked on two computers'}
      width="lg"
      busy={busy}
      onClose={onCancel}
    >
      <div className="grid gap-4">
        <p>
          Worked on two computers. Nothing more can be done on this test until one piece of work is chosen to stand. The other is
          kept, set aside.
        </p>
        {problem && <Notice tone="problem">{problem}</Notice>}
        <div className="grid grid-cols-[repeat(auto-fit,minmax(min(24rem,100%),1fr))] gap-4">
          {view?.chains?.map((chain, index) => (
            <Work key={chain.headId} number={index + 1} chain={chain} view={view} timeZone={timeZone}>
              <Button size="sm" disabled={busy} onClick={() => choose(chain.headId)}>
                Choose this one
              </Button>
            </Work>
          ))}
        </div>
        <FormFoot>
          <Button size="sm" disabled={busy} onClick={onCancel}>
            Close
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

/**
 * `children` holds the button, so that `Work` only displays and needs to know nothing about
 * saving.
 */
type WorkProps = { number: number; chain: ChainView; view: LabTestView; timeZone: string; children: ReactNode };

/**
 * Draws one chain: its release state, its values and the steps that belong to it alone. `number`
 * is merely its position in the list, counted from 1; the choice is made by `headId`.
 */
function Work({ number, chain, view, timeZone, children }: WorkProps) {
  // Looks up names and units by code while the rows keep the order of the chain's results. A
  // result whose code the test doesn't define is still shown, with the code as its name and no
  // unit.
  const parameters = new Map(view.test.parameters.map(parameter => [parameter.code, parameter]));
  // Steps that are also in the test's own records are left out, so that the user compares just
  // what differs. If the test has the records 1 and 2 and a chain has 1, 2 and 3, only 3 can be
  // listed for that chain.
  const shared = new Set(view.records.map(({ id }) => id));
  const ownSteps = chain.records.filter(record => isInChain(record) && !shared.has(record.id));
  return (
    <Surface as="section" tone="paper" aria-label={`Work ${number}`} className="flex flex-col gap-3 p-3">
      <div>
        <h3 className="text-lead font-semibold">Work {number}</h3>
        {chain.released ? (
          <p className="font-bold text-warn">Released — a report may have been printed from it</p>
        ) : (
          <p className="text-muted">Not released</p>
        )}
      </div>
      <Table aria-label={`Values of work ${number}`}>
        <tbody>
          {chain.results.map(({ code, value }) => (
            <tr key={code}>
              <Td>{parameters.get(code)?.name ?? code}</Td>
              <Td strong className="min-w-20 wrap-anywhere whitespace-pre-line">
                {value}
              </Td>
              <Td className="text-muted">{parameters.get(code)?.unit}</Td>
            </tr>
          ))}
        </tbody>
      </Table>
      <Table aria-label={`Steps of work ${number}`} className="text-small">
        <tbody>
          {ownSteps.map(record => (
            <tr key={record.id}>
              <Td className="text-muted">{stepWords(record)}</Td>
              <Td>{nameIn(view, staffAndTimeOfStep(record).staffId)}</Td>
              <Td nowrap>{formatWhen(staffAndTimeOfStep(record).at, timeZone)}</Td>
            </tr>
          ))}
        </tbody>
      </Table>
      <div className="mt-auto">{children}</div>
    </Surface>
  );
}
