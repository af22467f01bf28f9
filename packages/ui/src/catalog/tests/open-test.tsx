import { useAnnounceSaved } from '../../reading/screen-reader-status.tsx';
import { problemText } from '../../records/office-problems.ts';
import { HistoryButton } from '../../records/record-history.tsx';
import type { AdminData } from '../../records/use-admin-data.ts';
import type { useFormSideColumn } from '../../records/use-form-side-column.tsx';
import { TESTS_PROBLEMS } from '../catalog-problems.ts';
import type { Sources } from '../sources/use-source-kit.ts';
import type { SourceBridge } from '../sources/vendors.ts';
import { AddMasterTestPane, AddModeTabs } from './add-master-test-pane.tsx';
import { CatalogTestEditor } from './catalog-test-editor.tsx';
import { type LabTests, NO_TESTS } from './load-tests-and-related-data.ts';
import type { OpenedTest } from './use-open-test.ts';
import type { TestSwitch } from './use-test-activation.tsx';

type OpenTestProps = {
  api: SourceBridge;
  sources: Sources;
  read: AdminData<LabTests>;
  opened: OpenedTest;
  switching: TestSwitch;
  column: Pick<ReturnType<typeof useFormSideColumn>, 'places' | 'history'>;
  startTab: string | undefined;
  seesCosts: boolean;
  canEditTests: boolean;
  canEditRules: boolean;
  ruleConditions: boolean;
  onProblem: (words: string | null) => void;
};

/** Shows the open test beside the list, or the pane that adds a test. */
export function OpenTest(props: OpenTestProps) {
  const { saidLine, saySaved } = useAnnounceSaved();
  return (
    <>
      {props.opened.isSeeking ? <MasterTests {...props} saySaved={saySaved} /> : <Editor {...props} />}
      {saidLine}
    </>
  );
}

function MasterTests({ api, sources, read, opened, seesCosts, onProblem, saySaved }: OpenTestProps & { saySaved: () => void }) {
  const { onSaved, onDraft } = opened.formOf(read.reload);
  return (
    <AddMasterTestPane
      api={api}
      sources={sources}
      seesCosts={seesCosts}
      canChange={read.canChange}
      adding={opened.addState}
      onAlreadyOn={read.reload}
      onMode={opened.changeMode}
      onDone={async (made, costRefusal) => {
        if (!costRefusal) saySaved();
        onProblem(
          costRefusal
            ? `${made.content.name} is on, but its cost was not saved: ${problemText(costRefusal, TESTS_PROBLEMS)}`
            : null,
        );
        await onSaved(made);
        // `noteFailure` disables changes if the connection was lost. It is called only after the reload, because a successful
        // reload enables them again.
        if (costRefusal) read.noteFailure(costRefusal);
      }}
      onDraft={onDraft}
      onFailure={read.noteFailure}
      guard={opened.guard}
    />
  );
}

function Editor({ api, sources, read, opened, switching, column: { places, history }, ...props }: OpenTestProps) {
  const { tests, departments, packages, reviewOf, analytes } = read.data ?? NO_TESTS;
  const { openId: testId, pane, restart } = opened;
  const { onSaved, onDraft } = opened.formOf(read.reload);
  const test = tests.find(({ id }) => id === testId);
  return (
    <CatalogTestEditor
      key={`${pane} ${restart.round}`}
      api={api}
      sources={sources}
      testId={testId}
      startTab={restart.words ? 'Update' : props.startTab}
      cardSteps={history && <HistoryButton {...history} />}
      lead={<AddModeTabs mode="Our own test" onChange={opened.changeMode} />}
      departments={departments}
      analytes={analytes}
      tests={tests}
      packages={packages.filter(one => one.active && testId !== null && one.testIds.includes(testId))}
      review={testId === null ? undefined : reviewOf.get(testId)}
      reviewWords={restart.words}
      active={test?.active}
      onSwitchActive={
        test &&
        (() => {
          opened.stay();
          switching.ask(test);
        })
      }
      canChange={read.canChange}
      seesCosts={props.seesCosts}
      canEditTest={props.canEditTests}
      canEditRules={props.canEditRules}
      ruleConditions={props.ruleConditions}
      parameterSide={places.side}
      saveSide={places.saveSide}
      onMade={id => {
        props.onProblem(null);
        return onSaved({ id });
      }}
      onChanged={() => {
        // This save has succeeded, so an earlier error message no longer applies.
        props.onProblem(null);
        read.reload();
      }}
      onFailure={read.noteFailure}
      onDraft={onDraft}
      onReviewSettled={async words => {
        const isRead = (await read.reload()) !== null;
        // `words` is null if the user's decision was saved. Otherwise it is a message that there is a newer update. If the newer
        // update couldn't be loaded, the editor isn't restarted, because it would show the old one again. The caller then shows
        // its own error message.
        if (words !== null && !isRead) return false;
        if (!opened.isOpen(pane)) return true;
        restart.now(words);
        return true;
      }}
      onCancel={() => opened.go(null)}
    />
  );
}
