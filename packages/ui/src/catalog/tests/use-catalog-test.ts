import type { CatalogTest, ContentProblem } from '@orvane/contracts';
import type { Bridge, OpenedCatalogTest } from '@orvane/requests';
import { UNSEEN_MS, useLatest, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { containsSentValues, equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { problemText } from '../../records/office-problems.ts';
import { useChange } from '../../records/use-change.ts';
import { useRecordAfterLostResponse } from '../../records/use-make-once.ts';
import { findFormChanges, useRecordForm } from '../../records/use-record-form.ts';
import { codeOf } from '../../words/refusal.ts';
import { shortCodeProblemOf, TESTS_PROBLEMS } from '../catalog-problems.ts';
import { parameterProblems } from '../content-problems.ts';
import { isVendorChoice, sourceRefOf } from '../sources/source-choice.ts';
import { suggestRulesForOldUnits, warnAboutNewUnits } from './changed-units.ts';
import { mergeTypedChanges } from './merge-typed-changes.ts';
import { BLANK, buildTestRequest, formOf, type TestForm, trimParameterNames, withEntryOrder } from './test-form.ts';

type TestRequests = Pick<Bridge, 'getCatalogTest' | 'saveCatalogTest' | 'listCatalogTests'>;

/** Values and functions that are needed only for saving a new test. */
type NewTest = {
  /** The equipment or outside lab that the user chose to run the test. If it is empty, the server chooses. */
  source: string;
  /** Returns why the new test can't be saved yet, or null if it can. */
  missing: () => string | null;
  /** Called after the new test was saved. It saves the test's cost. */
  saved: (test: CatalogTest) => Promise<unknown>;
};

type Options = {
  api: TestRequests;
  /** The id of the test, or null for a new one. */
  testId: string | null;
  /** All tests that the lab had when the screen last loaded them. */
  listed: readonly CatalogTest[];
  /** Returns the code of the department that the form shows. */
  departmentOf: (form: TestForm) => string;
  newTest: NewTest;
  /** Called after the first save of a new test. */
  onMade: (testId: string) => void;
  onChanged: () => void;
  onFailure: (error: unknown) => void;
  /** Called if the test can't be saved because some fields are invalid. `view` is the tab that contains these fields. */
  onProblemAt: (view: 'Details' | 'Parameters') => void;
};

/** The state of one test: the saved version, what is typed in its form, and the function that saves it. */
export function useCatalogTest(options: Options) {
  const { api, testId, departmentOf, newTest, onMade, onChanged, onFailure, onProblemAt } = options;
  const [test, setTest] = useState<OpenedCatalogTest | null>(null);
  const form = useRecordForm(
    useMemo(() => (test ? formOf(test) : BLANK), [test]),
    equalIgnoringEmptyFields,
  );
  const latest = useLatest({ form, test });
  const reading = useReading(options, newer => {
    const { test: before } = latest.current;
    if (before) take(newer, formOf(before));
    else setTest(newer);
  });

  const [problems, setProblems] = useState<readonly ContentProblem[]>([]);
  /** The last warning about new units. If the user saves again after it, the units are saved. */
  const [unitWarning, setUnitWarning] = useState<string | null>(null);
  const warnedFor = useMsSinceUnexpectedChange(unitWarning);
  const [refusedCode, setRefusedCode] = useState<string | null>(null);
  const [isSaved, setSaved] = useState(false);
  const { run, submit, busy, problem, setProblem } = useChange(error => {
    const code = codeOf(error);
    setRefusedCode(code);
    // The message about the short code is shown only under its field, so the view with that field is opened.
    if (shortCodeProblemOf(code)) onProblemAt('Details');
    onFailure(error);
  }, TESTS_PROBLEMS);

  const lost = useRecordAfterLostResponse<OpenedCatalogTest>(options.listed);

  function clear() {
    setProblems([]);
    setRefusedCode(null);
    setSaved(false);
  }

  function set(patch: Partial<TestForm>) {
    setSaved(false);
    form.set(patch);
  }

  /** Loads a newer version of the test into the form, and keeps what the user has typed. */
  function take(newer: OpenedCatalogTest, before: TestForm, typed = latest.current.form.values) {
    const now = formOf(newer);
    const { merged, clashes } = mergeTypedChanges(before, typed, now);
    setTest(newer);
    form.discard();
    form.set(findFormChanges(merged, now, equalIgnoringEmptyFields));
    if (clashes.length > 0) setProblem(clashWords(clashes));
  }

  async function save() {
    clear();
    const sent = form.values;
    const made = buildTestRequest(sent, departmentOf(sent));
    if ('problem' in made) return setProblem(made.problem);
    const wrong = parameterProblems(sent.parameters);
    if (wrong.length > 0) {
      setProblems(wrong);
      onProblemAt('Parameters');
      return setProblem('Some parameters need fixing. What needs fixing is shown beside them.');
    }
    const warning = warnAboutNewUnits(test?.content.parameters ?? [], sent.parameters);
    setUnitWarning(warning);
    // The second click of a double click doesn't count, because nobody can have read the warning yet.
    if (warning && (warning !== unitWarning || warnedFor() < UNSEEN_MS)) return setProblem(warning);
    const missing = test ? null : newTest.missing();
    if (missing) return setProblem(missing);

    // The server trims the names. Without the same trimming here, the user's own save would look like someone else's change.
    const asSent = formOf({ ...made, content: { ...made.content, parameters: trimParameterNames(sent.parameters) } });
    const isSent = (one: CatalogTest) => containsSentValues(one.content, made.content);
    const held = test ?? (await lost.find({ list: api.listCatalogTests, isSent }));
    const request = held ? await overHeld(held, asSent) : made;
    if ('problem' in request) return setProblem(request.problem);
    const { content, pricePaise } = request;
    const answer = held
      ? await api.saveCatalogTest(held.id, content, pricePaise)
      : await lost.make(isSent, () => api.saveCatalogTest(null, content, pricePaise, sourceRefOf(newTest.source)));
    if (!answer.saved) {
      setProblems(answer.problems);
      if (answer.problems.length > 0 && answer.problems.every(({ path }) => path.startsWith('param:'))) onProblemAt('Parameters');
      return setProblem('The server found problems. They are shown beside the fields.');
    }
    try {
      // The cost is saved before the new test is shown, because the screen loads the costs only once.
      if (!test) await newTest.saved(answer.test);
    } finally {
      const now = latest.current.test ?? held;
      const marks = { outsourced: isVendorChoice(newTest.source), defaultSourceName: null };
      const typedSince = findFormChanges(latest.current.form.values, sent, equalIgnoringEmptyFields);
      take(now ? withMarks(answer.test, now) : { ...answer.test, ...marks }, asSent, { ...asSent, ...typedSince });
      if (test) onChanged();
      else onMade(answer.test.id);
    }
    setSaved(true);
  }

  /**
   * Applies the typed changes to the server's current version of the test. Returns an error message if someone else has changed
   * the same fields.
   */
  async function overHeld(read: OpenedCatalogTest, typed: TestForm) {
    const held = await api.getCatalogTest(read.id);
    const before = formOf(read);
    const { merged, clashes } = mergeTypedChanges(before, typed, formOf(held));
    if (clashes.length > 0) {
      take(held, before);
      return { problem: clashWords(clashes) };
    }
    const made = buildTestRequest(merged, departmentOf(merged));
    if ('problem' in made) return made;
    const content = withEntryOrder(made.content, held.content);
    return { ...made, content: suggestRulesForOldUnits(content, held.content.parameters) };
  }

  return {
    test,
    reading,
    form: { ...form, set },
    problems,
    problem,
    refusedCode,
    busy,
    isSaved: isSaved && !form.changed,
    save: (event?: { preventDefault: () => void }) => (event ? submit(event, save) : run(save)),
    discard() {
      clear();
      setProblem(null);
      setUnitWarning(null);
      form.discard();
    },
    /** Puts the rules of one parameter into the form, after they were saved in their own dialog. */
    rulesSaved(answered: CatalogTest, code: string) {
      const { test: now, form } = latest.current;
      const saved = (form: TestForm) => withRulesOf(form, answered, code);
      if (now) take(withMarks(answered, now), saved(formOf(now)), saved(form.values));
      onChanged();
    },
    /** After a server error the rules may have been saved anyway, so the test is reloaded. */
    rulesRefused(error: unknown) {
      onFailure(error);
      if (codeOf(error) === 'SERVER_ERROR') reading.read();
    },
    /** Updates the loaded test after other equipment or another outside lab was chosen to run it. */
    moved: (place: Pick<OpenedCatalogTest, 'defaultSourceId' | 'outsourced' | 'defaultSourceName'>) =>
      setTest(now => now && { ...now, ...place }),
    isNew: testId === null && test === null,
  };
}

/**
 * Updates the form with rules that the user has saved in another dialog. Otherwise they would look like someone else's change.
 */
function withRulesOf(form: TestForm, { content }: CatalogTest, code: string): TestForm {
  const rules = content.parameters.find(one => one.code === code)?.rules;
  if (!rules) return form;
  return { ...form, parameters: form.parameters.map(one => (one.code === code ? { ...one, rules } : one)) };
}

const clashWords = (clashes: readonly string[]) =>
  `Someone else changed the same fields, so your changes are not saved yet. Now: ${clashes.join(' · ')}. Save again to replace theirs with yours.`;

/**
 * Updates the loaded test with the response to a save request. Saving never changes which equipment or outside lab runs the test
 * (`defaultSourceId`).
 */
const withMarks = (answered: CatalogTest, now: OpenedCatalogTest): OpenedCatalogTest => ({
  ...now,
  ...answered,
  defaultSourceId: now.defaultSourceId,
});

function useReading({ api, testId, onFailure }: Options, onRead: (test: OpenedCatalogTest) => void) {
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewestRequest();
  async function read() {
    if (testId === null) return;
    const isNewest = begin();
    setProblem(null);
    try {
      const test = await api.getCatalogTest(testId);
      if (isNewest()) onRead(test);
    } catch (error) {
      if (!isNewest()) return;
      setProblem(problemText(error, TESTS_PROBLEMS));
      onFailure(error);
    }
  }
  const readFirst = useEffectEvent(read);
  useEffect(() => {
    readFirst();
  }, []);
  return { problem, read };
}
