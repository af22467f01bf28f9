import type { CatalogTestDetail, CatalogTestUpdateReview, ReviewChoice, ReviewItem } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, ChoiceGroup, Notice, Surface } from '@orvane/ui-kit';
import { useMemo, useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { requireRowInFreshList } from '../../records/require-row-in-fresh-list.ts';
import { useChange } from '../../records/use-change.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { codeOf, type RefusalWords } from '../../words/refusal.ts';
import { CATALOG_PROBLEMS } from '../catalog-problems.ts';
import { useSavedRecord } from '../use-saved-record.ts';
import { type BoundItem, listFieldsWithInitialChoices } from './review-choices.ts';
import { isMissing, isWholeParameter, pathLabel, REASONS, reviewLines } from './review-words.ts';

/**
 * Shown if the master catalog got a newer version of the test while the user was reviewing an update. The user's choices weren't
 * saved in that case.
 */
export const STALE = 'A newer master version arrived, so the test was read again. Look over the update again.';

const STALE_AND_UNREAD = 'A newer master version arrived, but it could not be loaded. Nothing is saved. Try again.';

const PROBLEMS: RefusalWords = {
  ...CATALOG_PROBLEMS,
  CHANGED_SINCE: 'Someone changed this test, so nothing is saved yet. Check your choices again, then confirm.',
};

const OPTIONS: { value: ReviewChoice; label: string }[] = [
  { value: 'keep', label: 'Keep mine' },
  { value: 'take', label: 'Take the master’s' },
];

type Choices = Record<string, ReviewChoice>;

type TestUpdateReviewProps = {
  review: CatalogTestUpdateReview;
  /** The saved test, without unsaved changes from its form. */
  test: CatalogTestDetail;
  api: Pick<
    Bridge,
    'getCatalogTest' | 'listCatalogTestUpdateReviews' | 'confirmCatalogTestUpdateReview' | 'dismissCatalogTestUpdateReview'
  >;
  canChange: boolean;
  /** Runs `decide`, which discards unsaved changes to the test. If there are such changes, the user is asked first. */
  guard: (decide: () => void) => void;
  /**
   * Reloads the test after the user has confirmed or dismissed its update. `words` says why this wasn't saved; null if it was.
   * Resolves to false if a newer update couldn't be loaded. The caller must then show an error message.
   */
  onSettled: (words: string | null) => Promise<boolean>;
  onFailure: (error: unknown) => void;
  onDirty: (dirty: boolean) => void;
};

/** Shows what an update of the master catalog would change in a test. Nothing changes before the user confirms. */
export function TestUpdateReview({ api, canChange, guard, onSettled, onFailure, onDirty, ...props }: TestUpdateReviewProps) {
  const { record: review = props.review, keep } = useSavedRecord(props.review);
  const { record: test = props.test, keep: keepTest } = useSavedRecord(props.test);
  const { catalogTestId, toVersion } = review;
  const { run, busy, problem, setProblem } = useChange(onFailure, PROBLEMS);

  async function confirm(choices: Choices) {
    // Someone may have changed the test since the user opened this review. The update must not overwrite that change.
    const [reviews, testNow] = await Promise.all([api.listCatalogTestUpdateReviews(), api.getCatalogTest(catalogTestId)]);
    const now = requireRowInFreshList(reviews, one => one.catalogTestId === catalogTestId);
    if (now.toVersion !== toVersion) throw new Error('STALE_REVIEW');
    if (!equalIgnoringEmptyFields(now, review) || !equalIgnoringEmptyFields(testNow.overridden, test.overridden)) {
      keep(now);
      keepTest(testNow);
      throw new Error('CHANGED_SINCE');
    }
    await api.confirmCatalogTestUpdateReview(catalogTestId, toVersion, choices);
  }

  const decide = (ask: () => Promise<unknown>) =>
    guard(() => {
      run(async () => {
        try {
          await ask();
        } catch (error) {
          if (codeOf(error) !== 'STALE_REVIEW') throw error;
          if (!(await onSettled(STALE))) setProblem(STALE_AND_UNREAD);
          return;
        }
        await onSettled(null);
      });
    });

  return (
    <div className="grid gap-3">
      {problem && <Notice tone="problem">{problem}</Notice>}
      <ReviewCard
        review={review}
        test={test}
        canChange={canChange}
        busy={busy}
        onConfirm={choices => decide(() => confirm(choices))}
        onDismiss={() => decide(() => api.dismissCatalogTestUpdateReview(catalogTestId, toVersion))}
        onDirty={onDirty}
      />
    </div>
  );
}

type ReviewCardProps = {
  review: CatalogTestUpdateReview;
  test: CatalogTestDetail;
  canChange: boolean;
  busy: boolean;
  onConfirm: (choices: Choices) => void;
  onDismiss: () => void;
  onDirty: (dirty: boolean) => void;
};

export function ReviewCard({ review, test, canChange, busy, onConfirm, onDismiss, onDirty }: ReviewCardProps) {
  const { kind, testName, fromVersion, toVersion, items } = review;
  // The user chooses between the lab's values and the master catalog's values. Only changed choices are stored here, by the
  // field's `decidedBy`. Fields with the same `decidedBy` share one choice. Initial choices are calculated again whenever the
  // test changes.
  const [chosen, setChosen] = useState<Partial<Choices>>({});
  const bound = useMemo(() => listFieldsWithInitialChoices(items, test), [items, test]);
  const lines = bound.map(one => ({ ...one, choice: chosen[one.decidedBy] ?? one.start }));
  useDraft(
    onDirty,
    lines.some(({ start, choice }) => choice !== start),
  );
  const kept = useFocusKeepingProps(busy);
  const isLink = kind === 'link';
  const title = isLink ? `Link your test ${testName} to the master test` : testName;
  const isOff = busy || !canChange;
  return (
    <Surface as="article" tone="paper" aria-label={title} className="grid gap-4 p-4">
      <div>
        <h3 className="text-lead font-semibold">{title}</h3>
        <p className="text-small text-muted">
          {isLink
            ? 'Linking lets this test receive master updates later. Nothing changes in your test unless you take a master value.'
            : `Master version ${fromVersion} to version ${toVersion}. Nothing changes until you confirm.`}
        </p>
      </div>
      {items.length === 0 && <p>No fields differ.</p>}
      {lines.map(({ item, decidedBy, start, notes, choice }) => (
        <Item
          key={item.path}
          item={item}
          notes={notes}
          choice={choice}
          onChoose={next => setChosen(now => ({ ...now, [decidedBy]: next === start ? undefined : next }))}
        />
      ))}
      <div {...kept} role="group" aria-label={`Decide on ${title}`} className="flex gap-2 border-t pt-3">
        <Button
          size="sm"
          variant="primary"
          disabled={isOff}
          onClick={() => onConfirm(Object.fromEntries(lines.map(({ item, choice }) => [item.path, choice])))}
        >
          Confirm
        </Button>
        <Button size="sm" disabled={isOff} onClick={onDismiss}>
          {isLink ? 'Keep my test separate' : 'Dismiss'}
        </Button>
      </div>
    </Surface>
  );
}

type ItemProps = {
  item: ReviewItem;
  notes: BoundItem['notes'];
  choice: ReviewChoice;
  onChoose: (choice: ReviewChoice) => void;
};

const KINDS: Record<ReviewItem['kind'], string | null> = {
  changed: null,
  added: 'Added by the master',
  removed: 'Removed from the master',
};

function Item({ item, notes, choice, onChoose }: ItemProps) {
  const { path, kind, masterBefore, masterAfter, labValue, reason } = item;
  const label = pathLabel(path);
  const values = [
    { name: 'Master before', lines: kind === 'added' ? [] : reviewLines(path, masterBefore) },
    { name: 'Master after', lines: kind === 'removed' ? [] : reviewLines(path, masterAfter) },
    {
      name: 'Your value',
      lines: isWholeParameter(path) && isMissing(labValue) ? ['Not in your test'] : reviewLines(path, labValue),
    },
  ];
  return (
    <div role="group" aria-label={label} className="grid gap-2 border-t pt-3">
      <p>
        <b className="font-semibold">{label}</b> {KINDS[kind] && <span className="text-small text-muted">{KINDS[kind]}</span>}
      </p>
      <dl className="grid gap-3 sm:grid-cols-3">
        {values
          .filter(({ lines }) => lines.length > 0)
          .map(({ name, lines }) => (
            <div key={name} className="min-w-0">
              <dt className="text-tiny text-muted">{name}</dt>
              {lines.map((line, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: Lines of text have no id, and two may be the same.
                <dd key={index} className="text-small wrap-anywhere whitespace-pre-line">
                  {line}
                </dd>
              ))}
            </div>
          ))}
      </dl>
      {reason && <p className="text-small text-muted">{REASONS[reason]}</p>}
      {notes.map(note => (
        <p key={note} className="text-small text-muted">
          {note}
        </p>
      ))}
      <ChoiceGroup legend={`${label}: keep or take`} size="sm" value={choice} options={OPTIONS} onChange={onChoose} />
    </div>
  );
}
