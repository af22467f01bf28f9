/*
 * Defines scenes for the clients of the lab: the whole clients screen, the rates of one client and
 * one statement. `shown` merges a scene's answers over the standard ones, so a scene names just
 * what differs. The rates and the statement are rendered without the screen around them, and where
 * their callbacks call `note`, they record what the component reported.
 */
import { ClientRates } from '../../../src/invoicing/clients/client-rates.tsx';
import { ClientsScreen, type ClientsScreenProps } from '../../../src/invoicing/clients/clients-screen.tsx';
import { StatementPanel } from '../../../src/invoicing/clients/statement-panel.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { CLIENTS, client, clientsAnswers, statement } from '../../made-up-clients.ts';
import type { Scene } from '../../scene.ts';

const shown = (change: Partial<ClientsScreenProps> = {}, answers: Answers = {}): Scene => ({
  whole: true,
  answers: { ...clientsAnswers(), ...answers },
  shows: ({ api, shell }) => <ClientsScreen api={api} canSetOpening loggedInOffline={false} shell={shell} {...change} />,
});

export const Clients = shown();
export const WithoutOpenings = shown({ canSetOpening: false });
export const LoggedInOffline = shown({ loggedInOffline: true });
export const Empty = shown({}, clientsAnswers({ ...CLIENTS, clients: [], rates: [] }));
export const Refused = shown(
  {},
  {
    // The answer is a function so that the error is thrown when the screen asks for the setup, not
    // when the module loads.
    getClientsSetup: () => {
      throw new Error('FORBIDDEN');
    },
  },
);

/**
 * Both scenes show the same client and rates, and differ only in `away`.
 */
const rates = (away: boolean): Scene => ({
  answers: clientsAnswers(),
  shows: ({ api, shell, note }) => (
    <ClientRates
      api={api}
      client={client(611, 'Vembanad Nursing Home')}
      rates={CLIENTS.rates}
      away={away}
      canChange
      onChanged={() => note('changed')}
      onFailure={() => note('failed')}
      onDraft={shell.reportDraft}
    />
  ),
});
export const Rates = rates(false);
export const RatesOfAnotherLab = rates(true);

export const Statement: Scene = {
  shows: ({ api, note }) => (
    <StatementPanel
      api={api}
      statement={statement(1, { reason: 'A payment was missing' })}
      timeZone="Asia/Kolkata"
      onClose={() => note('closed')}
    />
  ),
};

/**
 * The percentage is in basis points, so 1250 means 12.5 percent off. The client's name is empty,
 * and nothing can be changed.
 */
const noRates = (percentOffBp: number | null): Scene => ({
  answers: clientsAnswers(),
  shows: ({ api, shell }) => (
    <ClientRates
      api={api}
      client={client(612, '', { percentOffBp })}
      rates={CLIENTS.rates}
      canChange={false}
      onChanged={() => {}}
      onFailure={() => {}}
      onDraft={shell.reportDraft}
    />
  ),
});
export const NoRates = noRates(null);
export const NoRatesButPercentOff = noRates(1250);
