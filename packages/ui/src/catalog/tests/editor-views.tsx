/*
 * Shows the views of one test around a single form, whose state lives in the caller's `editor`.
 * Details and Parameters both write into that form and share one save bar, so switching between
 * them loses nothing. The choices made while reviewing an update stay inside the review, which
 * reports here only whether there are some. Typed values, the source fields and those choices
 * together decide whether a draft is reported to the caller. A decision on an update has to wait
 * for the user's answer while the form has unsaved changes.
 */
import type { CatalogTestUpdateReview } from '@orvane/contracts';
import { Button, Notice, PillTabs, SaveBar, Section, SectionCards } from '@orvane/ui-kit';
import { type ComponentProps, useId, useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { inSide } from '../../look/page-slots.tsx';
import { useDraft } from '../../saving/use-draft.ts';
import { LeaveFormQuestion } from '../../saving/use-leave-guard.tsx';
import { shortCodeProblemOf, TESTS_PROBLEMS } from '../catalog-problems.ts';
import { CopyRulesButton } from '../rules/copy-rules-button.tsx';
import { MakeSourceDialog } from '../sources/make-source.tsx';
import type { useSourceAndCostFields } from '../sources/use-source-and-cost-fields.tsx';
import { WhereItRuns } from '../sources/where-it-runs.tsx';
import type { CatalogTestEditorProps } from './catalog-test-editor.tsx';
import { TestDetailFields } from './test-detail-fields.tsx';
import { TestFigures } from './test-figures.tsx';
import { TestParameters } from './test-parameters.tsx';
import { TestUpdateReview } from './test-update-review.tsx';
import type { useCatalogTest } from './use-catalog-test.ts';

/**
 * The names are also the tab labels and the values that `startTab` is compared with. A `startTab`
 * that matches no offered view opens Details.
 */
export type TestView = 'Details' | 'Parameters' | 'Where it runs' | 'Update';

type EditorViewsProps = CatalogTestEditorProps & {
  editor: ReturnType<typeof useCatalogTest>;
  /** The fields that choose what runs a new test: equipment or an outside lab. */
  place: ReturnType<typeof useSourceAndCostFields>;
  /** The code of the department that the form shows. */
  departmentCode: string;
  /**
   * `canChange` in here is false during a save. The `canChange` of the props doesn't take saving
   * into account, so the review below has to add `!busy` itself.
   */
  rules: ComponentProps<typeof TestParameters>['rules'];
  offered: readonly TestView[];
  /**
   * One of `offered`. The caller falls back to Details if the chosen view is gone, such as Update
   * once there is no review.
   */
  shown: TestView;
  onShow: (view: TestView) => void;
};

/** Shows the views of a test as tabs, with one save button for all that is typed in them. */
export function EditorViews(props: EditorViewsProps) {
  const { api, sources, editor, place, rules, offered, shown, onShow, review, canChange, onChanged, onFailure } = props;
  // The caller renders this only for a new test or once the saved one is loaded, so without `test`
  // the test is new.
  const { test, form, problems, problem, busy, isNew } = editor;
  // Parameters are split off so that each tab gets its own mark. If the name and the parameters
  // were changed, both Details and Parameters are marked.
  const { parameters: changedParameters, ...changedDetails } = form.changes;
  // The source fields of a new test are shown on Details but aren't part of `form`, so they are
  // counted separately.
  const hasDetails = Object.keys(changedDetails).length > 0 || place.isTouched;
  const [hasChoices, setHasChoices] = useState(false);
  // Wider than the save bar's `dirty`, which looks at the form alone: the choices in a review
  // would be lost on leaving too, but the bar doesn't save them.
  const hasDraft = form.changed || hasChoices || place.isTouched;
  useDraft(props.onDraft, hasDraft);
  // The decision that waits for the user's answer, or null. React calls a function that is passed
  // to a state setter, so `guard` passes `() => decide` to store it. With plain `decide`, the
  // decision would run without the question being answered. If the form is unchanged, `guard` runs
  // the decision directly.
  const [heldDecision, holdDecision] = useState<(() => void) | null>(null);
  // The save bar stands outside the form element, so on Details it gets this id to submit the
  // form, which calls `editor.save`. Parameters has no such form, so there the bar calls
  // `editor.save` itself.
  const detailsForm = useId();
  // Depends on `shown` because opening the update removes the notice above the views, along with
  // the button that was pressed.
  const views = useFocusKeepingProps(shown);
  // The button that opens the parameters disappears once they are shown, so the selected tab gets the focus.
  useLostFocus(shown, () => views.ref.current?.querySelector<HTMLElement>('[aria-selected=true]')?.focus());

  const shortCodeProblem = shortCodeProblemOf(editor.refusedCode);
  // A problem with the short code is shown at its field, so the bar doesn't repeat it.
  const barProblem = shortCodeProblem ? null : problem;
  // The other two views have no bar. A problem that is still open then appears as a notice below
  // them, so it stays visible after a switch of tabs.
  const hasBar = shown === 'Details' || shown === 'Parameters';
  // The bar's `lack` message appears for an active test, or a new one with changes, if all
  // parameters are hidden. `every` is also true for an empty list, so a test without parameters
  // gets the message too.
  return (
    <>
      {test && <TestFigures test={test} api={api} seesCosts={props.seesCosts} packages={props.packages} />}
      <div {...views} className="contents">
        <div>
          <PillTabs
            label="Test views"
            tabs={offered}
            active={shown}
            onChange={onShow}
            marked={[
              ...(hasDetails ? (['Details'] as const) : []),
              ...(changedParameters ? (['Parameters'] as const) : []),
              ...(hasChoices ? (['Update'] as const) : []),
            ]}
          />
        </div>
        {review && shown !== 'Update' && <ReviewNotice review={review} onLook={() => onShow('Update')} />}
      </div>
      <SectionCards>
        {shown === 'Details' && (
          <form id={detailsForm} aria-label="Test details" noValidate onSubmit={editor.save} className="grid gap-4">
            <TestDetailFields
              test={test}
              values={form.values}
              set={form.set}
              departments={props.departments}
              departmentCode={props.departmentCode}
              shortCodeProblem={shortCodeProblem}
              problems={problems}
            >
              {isNew && (
                <Section title="Where it runs">
                  <div className="grid grid-cols-2 items-start gap-3">{place.fields}</div>
                </Section>
              )}
            </TestDetailFields>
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
                // Both have to hear of the new default: the editor, which holds its own copy of
                // the test, and then the caller through `onChanged`.
                editor.moved(chosen);
                onChanged();
              }}
            />
          ) : (
            <Section title="Where it runs">
              <p>Where a new test runs is chosen on Details. Once it is saved, its other places and their costs are set here.</p>
            </Section>
          ))}
        {/* The review of an update stays mounted while another view is shown, so that the user's choices are kept. */}
        {review && test && (
          <div hidden={shown !== 'Update'}>
            {props.reviewWords && <Notice tone="problem">{props.reviewWords}</Notice>}
            <TestUpdateReview
              review={review}
              test={test}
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
      {hasBar &&
        inSide(
          <SaveBar
            busy={busy}
            dirty={form.changed}
            isNew={isNew}
            disabled={!canChange}
            problem={barProblem}
            lack={
              (test ? (props.active ?? test.active) : form.changed) &&
              form.values.parameters.every(({ hidden }) => hidden) &&
              'This test needs a parameter that is not hidden. Until then, no results can be entered.'
            }
            isSaved={editor.isSaved}
            {...(shown === 'Details' ? { form: detailsForm } : { onSave: editor.save })}
            {...(props.onCancel && { onCancel: props.onCancel })}
            onDiscard={editor.discard}
          />,
          props.saveSide,
        )}
      {!hasBar && barProblem && <Notice tone="problem">{barProblem}</Notice>}
      <MakeSourceDialog kind={place.making} {...place.makingForm} />
      <LeaveFormQuestion
        open={heldDecision !== null}
        onKeep={() => holdDecision(null)}
        onDiscard={() => {
          // Closes the question first. The setter doesn't alter `heldDecision` in the current
          // render, so the next line still runs the decision that was held.
          holdDecision(null);
          heldDecision?.();
        }}
      />
    </>
  );
}

/**
 * Shown only while another view is open. A review of kind `link` is worded without a version
 * number; otherwise the notice names `toVersion`, as in "version 3".
 */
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
