/*
 * Loads the lab's settings and lays out the form, the logo and the release card for the chosen
 * part. One load function serves the first read and the reloads, so a save in any of these cards
 * refreshes the data of all of them. Failures from the cards go back to the same read through
 * noteFailure. The form sits deep in the page but shows its save button in the header, through the
 * holder and node of the page actions.
 */
import type { Bridge } from '@orvane/requests';
import { Page } from '@orvane/ui-kit';
import { ReleaseCard } from '../../laboratory/approvals/release-card.tsx';
import { PageActionsProvider, usePageActions } from '../../look/page-slots.tsx';
import type { ShellLink } from '../../menu/shell-link.ts';
import { ReadState } from '../../records/read-state.tsx';
import { useAdminData } from '../../records/use-admin-data.ts';
import { LabLogo } from './lab-logo.tsx';
import { SettingsForm, type SettingsPart } from './settings-form.tsx';

const TITLES: Readonly<Record<SettingsPart, string>> = { all: 'Lab settings', lab: 'Info', computers: 'Settings' };

type SettingsScreenProps = {
  api: Pick<Bridge, 'getSettings' | 'saveSettings' | 'setLabLogo' | 'getReportSetup' | 'setApprovalMode'>;
  /**
   * Left out, this means 'computers', which shows neither the logo nor the release card.
   */
  part?: SettingsPart;
  loggedInOffline: boolean;
  shell: ShellLink;
};

/** The screen for the lab's settings. The lab's computers apply changes the next time they reach the server. */
export function SettingsScreen({ api, part = 'computers', loggedInOffline, shell }: SettingsScreenProps) {
  // A failed read of the settings fails the whole load, while a failed read of the report setup
  // only gives null. The setup is also null for the parts 'lab' and 'computers', which never ask
  // for it. In both cases the release card is left out and the form gets no letterhead designs.
  const load = async () => {
    const [settings, setup] = await Promise.all([
      api.getSettings(),
      // If the report setup can't be read, the page is shown without the card that needs it.
      part === 'all' ? api.getReportSetup().catch(() => null) : null,
    ]);
    return { settings, setup };
  };
  const read = useAdminData(shell, loggedInOffline, load);
  const { data, canChange, reload, noteFailure } = read;
  // The holder is placed in the page's header and the node is handed down to the form. Both must
  // come from the same call, or the save button would have no place to appear.
  const actions = usePageActions();

  return (
    <Page title={TITLES[part]} actions={!loggedInOffline && actions.holder}>
      <div className="grid gap-3">
        <ReadState read={read} loggedInOffline={loggedInOffline} what="Settings" />
        {data && (
          <PageActionsProvider value={actions.node}>
            <SettingsForm
              settings={data.settings}
              part={part}
              api={api}
              canChange={canChange}
              onSaved={async () => (await reload()) !== null}
              onDraft={shell.reportDraft}
              onFailure={noteFailure}
              letterheads={
                shell.canOpenEntry('setup', 'letterheads')
                  ? { label: 'Letterheads', open: () => shell.openEntry('setup', 'letterheads') }
                  : undefined
              }
              designs={data.setup?.letterheadDesigns}
            >
              {part !== 'computers' && (
                <LabLogo logo={data.settings.logo} api={api} canChange={canChange} onSaved={reload} onFailure={noteFailure} />
              )}
              {data.setup && (
                <div className="mb-3 break-inside-avoid">
                  <ReleaseCard
                    setup={data.setup}
                    api={api}
                    canChange={canChange}
                    onChanged={reload}
                    onDraft={shell.reportDraft}
                    onFailure={noteFailure}
                  />
                </div>
              )}
            </SettingsForm>
          </PageActionsProvider>
        )}
      </div>
    </Page>
  );
}
