import { ClientRates } from '../../../src/invoicing/clients/client-rates.tsx';
import { ClientsScreen, type ClientsScreenProps } from '../../../src/invoicing/clients/clients-screen.tsx';
import { StatementPanel } from '../../../src/invoicing/clients/statement-panel.tsx';
import type { Answers } from '../../made-up-bridge.ts';
import { CLIENTS, client, clientsAnswers, statement } from '../../made-up-clients.ts';
import { idOf } from '../../made-up-lab.ts';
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
    getClientsSetup: () => {
      throw new Error('FORBIDDEN');
    },
  },
);

export const Rates: Scene = {
  answers: clientsAnswers(),
  shows: ({ api, note }) => (
    <ClientRates
      api={api}
      client={client(611, 'Vembanad Nursing Home')}
      rates={CLIENTS.rates}
      canChange
      onChanged={() => note('changed')}
      onFailure={() => note('failed')}
    />
  ),
};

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
export const NoRates: Scene = {
  answers: clientsAnswers(),
  shows: ({ api }) => (
    <ClientRates
      api={api}
      client={{ id: idOf(612), name: '' }}
      rates={CLIENTS.rates}
      canChange={false}
      onChanged={() => {}}
      onFailure={() => {}}
    />
  ),
};
