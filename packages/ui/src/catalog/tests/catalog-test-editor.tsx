import type { Analyte, CatalogTest, CatalogTestUpdateReview } from '@orvane/contracts';
import type { OpenedCatalogTest } from '@orvane/requests';
import { Button, DetailPane, Loading, RecordCard, Section, SectionCards } from '@orvane/ui-kit';
import { type ReactNode, useMemo, useState } from 'react';
import type { Place } from '../../look/page-slots.tsx';
import { LoadProblem } from '../../records/load-problem.tsx';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { hasRangesNotInForce } from '../rules/coverage.ts';
import { TestRules } from '../rules/test-rules.tsx';
import { useSourceAndCostFields } from '../sources/use-source-and-cost-fields.tsx';
import type { Sources } from '../sources/use-source-kit.ts';
import type { SourceBridge } from '../sources/vendors.ts';
import { turnaroundText } from '../turnaround.ts';
import { EditorViews, type TestView } from './editor-views.tsx';
import { FromMasterContext } from './master-value-note.tsx';
import { masterValuesOf } from './master-values.ts';
import { type DepartmentChoice, departmentOptions, type TestForm } from './test-form.ts';
import { useCatalogTest } from './use-catalog-test.ts';

export type CatalogTestEditorProps = {
  api: SourceBridge;
  /** The equipment and outside labs that can run tests. */
  sources: Sources;
  /** The id of the test. Null for a new test that hasn't been saved yet. */
  testId: string | null;
  departments: readonly DepartmentChoice[];
  analytes?: readonly Analyte[] | undefined;
  /** All tests of the lab. */
  tests: readonly CatalogTest[];
  /** The active packages that contain the test. */
  packages: readonly { id: string; name: string }[];
  review?: CatalogTestUpdateReview | undefined;
  /**
   * The message shown if the master catalog changed again while the user reviewed its changes; otherwise null. The screen stores
   * this message, because the editor restarts and would lose it.
   */
  reviewWords: string | null;
  /**
   * Whether the test is active now. This is a separate property, because the editor's own copy of the test isn't reloaded when
   * the test is activated or deactivated.
   */
  active?: boolean | undefined;
  onSwitchActive?: (() => void) | undefined;
  startTab?: string | undefined;
  cardSteps?: ReactNode;
  /** Content that is shown at the top of the pane. */
  lead?: ReactNode;
  parameterSide?: Place;
  saveSide?: Place;
  canChange: boolean;
  seesCosts: boolean;
  canEditTest: boolean;
  canEditRules: boolean;
  ruleConditions: boolean;
  /** Called after the first save of a new test. */
  onMade: (testId: string) => void;
  onChanged: () => void;
  onFailure: (error: unknown) => void;
  onDraft: ReportDraft;
  onReviewSettled: (words: string | null) => Promise<boolean>;
  onCancel?: (() => void) | undefined;
};

/** The editor for one test of the lab's catalog. Pass a new `key` for each test. */
export function CatalogTestEditor(props: CatalogTestEditorProps) {
  const { api, sources, testId, departments, review, canChange, canEditTest, onChanged, onFailure } = props;
  const offered: TestView[] = ['Details', 'Parameters', 'Where it runs', ...(review ? (['Update'] as const) : [])];
  const [view, setView] = useState<TestView>(
    offered.find(one => one === (props.startTab ?? (testId === null ? 'Details' : 'Parameters'))) ?? 'Details',
  );
  const shown = offered.includes(view) ? view : 'Details';
  const departmentOf = ({ departmentCode }: TestForm) => departmentCode || (departmentOptions(departments, '')[0]?.value ?? '');
  const place = useSourceAndCostFields({ api, sources, seesCosts: props.seesCosts });
  const editor = useCatalogTest({
    api,
    testId,
    listed: props.tests,
    departmentOf,
    newTest: {
      source: place.source,
      missing: () => (place.isCostUnreadable ? 'The cost is in rupees, such as 120 or 95.50.' : null),
      saved: made => place.saveCost(made).finally(place.clear),
    },
    onMade: props.onMade,
    onChanged,
    onFailure,
    onProblemAt: setView,
  });
  const { test, busy, isNew } = editor;

  const master = test?.masterContent;
  const fromMaster = useMemo(
    () => (master ? { values: masterValuesOf(master), overridden: test.overridden } : null),
    [master, test?.overridden],
  );

  if (!isNew && !test) {
    const { problem, read } = editor.reading;
    return problem ? <LoadProblem problem={problem} onRetry={read} /> : <Loading from="server" shape="record" onRetry={read} />;
  }

  const rules = {
    api,
    canEdit: props.canEditRules,
    // Rules can't be changed while the test is being saved. The save request contains the old rules, and would overwrite the new
    // ones.
    canChange: canChange && !busy,
    ruleConditions: props.ruleConditions,
    onSaved: editor.rulesSaved,
    onFailure: editor.rulesRefused,
  };

  return (
    <FromMasterContext value={fromMaster}>
      <DetailPane
        title={test?.content.name || (isNew ? 'Add test' : 'Test')}
        facts="The lab’s own test, not saved yet"
        card={
          test && (
            <TestCard
              {...props}
              test={test}
              onParameters={canEditTest && shown !== 'Parameters' ? () => setView('Parameters') : undefined}
            />
          )
        }
      >
        {isNew && props.lead}
        {canEditTest ? (
          <EditorViews
            {...props}
            editor={editor}
            place={place}
            departmentCode={departmentOf(editor.form.values)}
            rules={rules}
            offered={offered}
            shown={shown}
            onShow={setView}
          />
        ) : (
          test && (
            <SectionCards>
              <Section title="Reference rules">
                <TestRules {...rules} test={test} tests={props.tests} onCopied={onChanged} />
              </Section>
            </SectionCards>
          )
        )}
      </DetailPane>
    </FromMasterContext>
  );
}

type TestCardProps = CatalogTestEditorProps & {
  test: OpenedCatalogTest;
  /** Shows the test's parameters. Undefined if they are shown already. */
  onParameters: (() => void) | undefined;
};

function TestCard({ test, departments, active = test.active, cardSteps, canChange, onParameters, ...props }: TestCardProps) {
  const { canEditTest, onSwitchActive } = props;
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
      aside={
        <>
          {shortCode} {hasRangesNotInForce(test) && <RangesNotInForce onParameters={onParameters} />}
        </>
      }
      line={joinWithDots(...facts)}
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

/** A warning that opens the test's parameters when clicked. Without `onParameters`, the warning is plain text. */
function RangesNotInForce({ onParameters }: Pick<TestCardProps, 'onParameters'>) {
  const words = 'Ranges not active';
  if (!onParameters) return <span className="px-1 font-semibold text-warn">{words}</span>;
  return (
    <Button
      variant="text"
      size="xs"
      title="See the parameters"
      className="-my-1.5 font-semibold text-warn! underline"
      onClick={onParameters}
    >
      {words}
    </Button>
  );
}
