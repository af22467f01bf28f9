import type { Analyte, CatalogTest, CatalogTestUpdateReview } from '@orvane/contracts';
import { Button, DetailPane, Loading, Notice, PillTabs, RecordCard, SaveBar, Section, SectionCards } from '@orvane/ui-kit';
import { type ReactNode, useId, useMemo, useState } from 'react';
import type { OpenedCatalogTest } from '../../../../../src/shared/index.ts';
import { joined } from '../../common/joined.ts';
import { inSide, type Place } from '../../common/page-slots.tsx';
import type { ReportDraft } from '../../common/unsaved-typing.ts';
import { useFocusWithin } from '../../common/use-focus-within.ts';
import { LeaveQuestion } from '../../common/use-leave-guard.tsx';
import { LoadProblem } from '../../records/load-problem.tsx';
import { useDraft } from '../../records/use-draft.ts';
import { shortCodeProblemOf, TESTS_PROBLEMS } from '../catalog-problems.ts';
import { CopyRulesButton } from '../rules/copy-rules-button.tsx';
import { TestRules } from '../rules/test-rules.tsx';
import { MakeSourceDialog } from '../sources/make-source.tsx';
import { useFirstPlace } from '../sources/use-first-place.tsx';
import type { Sources } from '../sources/use-source-kit.ts';
import type { SourceBridge } from '../sources/vendors.ts';
import { WhereItRuns } from '../sources/where-it-runs.tsx';
import { turnaroundText } from '../turnaround.ts';
import { FromMasterContext } from './master-mark.tsx';
import { masterValuesOf } from './master-values.ts';
import { TestDetails } from './test-details.tsx';
import { TestFigures } from './test-figures.tsx';
import { type DepartmentChoice, departmentOptions, type TestForm } from './test-form.ts';
import { TestParameters } from './test-parameters.tsx';
import { TestUpdateReview } from './test-update-review.tsx';
import { useCatalogTest } from './use-catalog-test.ts';

export type TestView = 'Details' | 'Parameters' | 'Where it runs' | 'Update';

type CatalogTestEditorProps = {
  api: SourceBridge;
  /** Where tests can run. */
  sources: Sources;
  /** Null makes a test of the lab's own. */
  testId: string | null;
  departments: readonly DepartmentChoice[];
  analytes?: readonly Analyte[] | undefined;
  /** The lab's. */
  tests: readonly CatalogTest[];
  /** The active packages that hold the test. */
  packages: readonly { id: string; name: string }[];
  review?: CatalogTestUpdateReview | undefined;
  /** Words above the review, which outlast the editor's fresh start. */
  reviewWords: string | null;
  /** Whether the list has the test on. */
  active?: boolean | undefined;
  onSwitchActive?: (() => void) | undefined;
  startTab?: string | undefined;
  cardSteps?: ReactNode;
  /** Shown first in the pane. */
  lead?: ReactNode;
  parameterSide?: Place;
  saveSide?: Place;
  canChange: boolean;
  seesCosts: boolean;
  canEditTest: boolean;
  canEditRules: boolean;
  ruleConditions: boolean;
  /** The lab's own test was saved for the first time. */
  onMade?: (testId: string) => void;
  onChanged: () => void;
  onFailure: (error: unknown) => void;
  onDraft: ReportDraft;
  onReviewSettled: (words: string | null) => Promise<boolean>;
  onCancel?: (() => void) | undefined;
};

/** One test of the lab's catalog. It serves one test: give it the test's id as its key. */
export function CatalogTestEditor(props: CatalogTestEditorProps) {
  const { api, sources, testId, departments, review, canChange, canEditTest, onChanged, onFailure, onDraft } = props;
  const offered: TestView[] = ['Details', 'Parameters', 'Where it runs', ...(review ? (['Update'] as const) : [])];
  const [view, setView] = useState<TestView>(
    offered.find(one => one === (props.startTab ?? (testId === null ? 'Details' : 'Parameters'))) ?? 'Details',
  );
  const shown = offered.includes(view) ? view : 'Details';
  const departmentOf = ({ departmentCode }: TestForm) => departmentCode || (departmentOptions(departments, '')[0]?.value ?? '');
  const place = useFirstPlace({ api, sources, seesCosts: props.seesCosts });
  const editor = useCatalogTest({
    api,
    testId,
    departmentOf,
    newTest: {
      source: place.source,
      missing: () => (place.isCostUnreadable ? 'The cost is in rupees, such as 120 or 95.50.' : null),
      async saved(made) {
        props.onMade?.(made.id);
        await place.saveCost(made).finally(place.clear);
      },
    },
    onChanged,
    onFailure,
    onProblemAt: setView,
  });
  const { test, form, problems, problem, busy, isNew } = editor;
  const { parameters: changedParameters, ...changedDetails } = form.changes;
  const hasDetails = Object.keys(changedDetails).length > 0 || place.isTouched;
  const [hasChoices, setHasChoices] = useState(false);
  useDraft(onDraft, form.changed || hasChoices || place.isTouched);
  const [heldDecision, holdDecision] = useState<(() => void) | null>(null);

  const master = test?.masterContent;
  const fromMaster = useMemo(
    () => (master ? { values: masterValuesOf(master), overridden: test.overridden } : null),
    [master, test?.overridden],
  );
  const detailsForm = useId();
  const views = useFocusWithin(shown);

  if (!isNew && !test) {
    const { problem, read } = editor.reading;
    return problem ? <LoadProblem problem={problem} onRetry={read} /> : <Loading from="server" shape="record" onRetry={read} />;
  }

  const shortCodeProblem = shortCodeProblemOf(editor.refusedCode);
  const barProblem = shortCodeProblem ? null : problem;
  const hasBar = shown === 'Details' || shown === 'Parameters';
  const rules = {
    api,
    canEdit: props.canEditRules,
    // A save of the test that is on its way would put the old rules back.
    canChange: canChange && !busy,
    ruleConditions: props.ruleConditions,
    onSaved: editor.rulesSaved,
    onFailure,
  };

  const pane = !canEditTest ? (
    test && (
      <SectionCards>
        <Section title="Reference rules">
          <TestRules {...rules} test={test} tests={props.tests} onCopied={onChanged} />
        </Section>
      </SectionCards>
    )
  ) : (
    <>
      {test && <TestFigures test={test} api={api} seesCosts={props.seesCosts} packages={props.packages} />}
      <div {...views} className="contents">
        <div>
          <PillTabs
            label="Test views"
            tabs={offered}
            active={shown}
            onChange={setView}
            marked={[
              ...(hasDetails ? (['Details'] as const) : []),
              ...(changedParameters ? (['Parameters'] as const) : []),
              ...(hasChoices ? (['Update'] as const) : []),
            ]}
          />
        </div>
        {review && shown !== 'Update' && <ReviewNotice review={review} onLook={() => setView('Update')} />}
      </div>
      <SectionCards>
        {shown === 'Details' && (
          <form id={detailsForm} aria-label="Test details" noValidate onSubmit={editor.save} className="grid gap-4">
            <TestDetails
              test={test}
              values={form.values}
              set={form.set}
              departments={departments}
              departmentCode={departmentOf(form.values)}
              shortCodeProblem={shortCodeProblem}
              problems={problems}
            >
              {isNew && (
                <Section title="Where it runs">
                  <div className="grid grid-cols-2 items-start gap-3">{place.fields}</div>
                </Section>
              )}
            </TestDetails>
          </form>
        )}
        {shown === 'Parameters' && (
          <TestParameters
            test={test}
            value={form.values.parameters}
            onChange={parameters => form.set({ parameters })}
            problems={problems}
            analytes={props.analytes}
            side={props.parameterSide}
            rules={rules}
            actions={
              props.canEditRules &&
              test && (
                <CopyRulesButton
                  test={test}
                  tests={props.tests}
                  api={api}
                  canChange={canChange}
                  onCopied={onChanged}
                  onFailure={onFailure}
                />
              )
            }
          />
        )}
        {shown === 'Where it runs' &&
          (test ? (
            <WhereItRuns
              api={api}
              test={test}
              sources={sources}
              seesCosts={props.seesCosts}
              canChange={canChange}
              problems={TESTS_PROBLEMS}
              onDefault={chosen => {
                editor.moved(chosen);
                onChanged();
              }}
            />
          ) : (
            <Section title="Where it runs">
              <p>Where a new test runs is chosen on Details. Once it is saved, its other places and their costs are set here.</p>
            </Section>
          ))}
        {/* Stays in place while another view shows, with the choices made in it. */}
        {review && (
          <div hidden={shown !== 'Update'}>
            {props.reviewWords && <Notice tone="problem">{props.reviewWords}</Notice>}
            <TestUpdateReview
              review={review}
              api={api}
              canChange={canChange && !busy}
              guard={decide => (form.changed ? holdDecision(() => decide) : decide())}
              onSettled={props.onReviewSettled}
              onFailure={onFailure}
              onDirty={setHasChoices}
            />
          </div>
        )}
      </SectionCards>
      {/* In place of the column's own hint, which speaks of a table that these views don't have. */}
      {shown !== 'Parameters' &&
        inSide(
          <p className="text-small text-muted">Open Parameters to change what this test measures and its normal ranges.</p>,
          props.parameterSide,
        )}
      {hasBar &&
        inSide(
          <SaveBar
            busy={busy}
            dirty={form.changed}
            isNew={isNew}
            disabled={!canChange}
            problem={barProblem}
            isSaved={editor.isSaved}
            {...(shown === 'Details' ? { form: detailsForm } : { onSave: editor.save })}
            {...(props.onCancel && { onCancel: props.onCancel })}
            onDiscard={editor.discard}
          />,
          props.saveSide,
        )}
      {!hasBar && barProblem && <Notice tone="problem">{barProblem}</Notice>}
      <MakeSourceDialog kind={place.making} {...place.makingForm} />
      <LeaveQuestion
        open={heldDecision !== null}
        onKeep={() => holdDecision(null)}
        onDiscard={() => {
          holdDecision(null);
          heldDecision?.();
        }}
      />
    </>
  );

  return (
    <FromMasterContext value={fromMaster}>
      <DetailPane
        title={test?.content.name || (isNew ? 'Add test' : 'Test')}
        facts="The lab’s own test, not saved yet"
        card={test && <TestCard {...props} test={test} />}
      >
        {isNew && props.lead}
        {pane}
      </DetailPane>
    </FromMasterContext>
  );
}

type TestCardProps = CatalogTestEditorProps & { test: OpenedCatalogTest };

function TestCard({ test, departments, active = test.active, cardSteps, canEditTest, onSwitchActive, canChange }: TestCardProps) {
  const { name, shortCode, departmentCode, sampleType, sloMinutes } = test.content;
  const facts = [
    departments.find(({ code }) => code === departmentCode)?.name,
    sampleType,
    sloMinutes !== null && `Ready in ${turnaroundText(sloMinutes)}`,
    test.defaultSourceName && `Runs on ${test.defaultSourceName}`,
    !active && 'Deactivated',
  ];
  return (
    <RecordCard
      label="Test card"
      title={name || 'Test'}
      aside={shortCode}
      line={joined(...facts)}
      actions={
        <>
          {cardSteps}
          {canEditTest && onSwitchActive && (
            <Button size="sm" variant={active ? 'danger' : 'default'} disabled={!canChange} onClick={onSwitchActive}>
              {active ? 'Deactivate' : 'Activate'}
            </Button>
          )}
        </>
      }
    />
  );
}

function ReviewNotice({ review, onLook }: { review: CatalogTestUpdateReview; onLook: () => void }) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <Notice>
        {review.kind === 'link'
          ? 'The master catalog has this test: it can be linked, to receive master updates.'
          : `The master catalog has an update for this test (version ${review.toVersion}).`}
      </Notice>
      <Button size="sm" onClick={onLook}>
        Look at it
      </Button>
    </div>
  );
}
