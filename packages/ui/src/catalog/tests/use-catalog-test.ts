import type { CatalogTest, ContentProblem } from '@orvane/contracts';
import type { Bridge, OpenedCatalogTest } from '@orvane/requests';
import { useLatest } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useNewest } from '../../reading/use-newest.ts';
import { problemText } from '../../records/office-problems.ts';
import { holdsSent, sameContent } from '../../records/same-content.ts';
import { useChange } from '../../records/use-change.ts';
import { useLostRecord } from '../../records/use-make-once.ts';
import { changesOf, useRecordForm } from '../../records/use-record-form.ts';
import { codeOf } from '../../words/refusal.ts';
import { shortCodeProblemOf, TESTS_PROBLEMS } from '../catalog-problems.ts';
import { parameterProblems } from '../content-problems.ts';
import { isVendorChoice, sourceRefOf } from '../sources/source-choice.ts';
import { mergeTyping } from './merge-typing.ts';
import { BLANK, formOf, requestOf, type TestForm, trimmedNames, withEntryOrder } from './test-form.ts';

type TestRequests = Pick<Bridge, 'getCatalogTest' | 'saveCatalogTest' | 'listCatalogTests'>;

/** What a new test takes along besides its content. */
type NewTest = {
  /** The choice of where it runs; blank leaves that to the server. */
  source: string;
  /** The words that stop the save; null when nothing does. */
  missing: () => string | null;
  /** After the test was made. */
  saved: (test: CatalogTest) => Promise<unknown>;
};

type Options = {
  api: TestRequests;
  /** None for a new test. */
  testId: string | null;
  /** The lab's tests, as the screen has read them. */
  listed: readonly CatalogTest[];
  /** As the form shows it. */
  departmentOf: (form: TestForm) => string;
  newTest: NewTest;
  /** A new test was saved for the first time. */
  onMade: (testId: string) => void;
  onChanged: () => void;
  onFailure: (error: unknown) => void;
  /** What has to be mended stands there. */
  onProblemAt: (view: 'Details' | 'Parameters') => void;
};

/** One test of the lab, what is typed over it, and its one save. */
export function useCatalogTest(options: Options) {
  const { api, testId, departmentOf, newTest, onMade, onChanged, onFailure, onProblemAt } = options;
  const [test, setTest] = useState<OpenedCatalogTest | null>(null);
  const form = useRecordForm(
    useMemo(() => (test ? formOf(test) : BLANK), [test]),
    sameContent,
  );
  const latest = useLatest({ form, test });
  const reading = useReading(options, newer => {
    const { test: before } = latest.current;
    if (before) take(newer, formOf(before));
    else setTest(newer);
  });

  const [problems, setProblems] = useState<readonly ContentProblem[]>([]);
  const [refusedCode, setRefusedCode] = useState<string | null>(null);
  const [isSaved, setSaved] = useState(false);
  const { run, busy, problem, setProblem } = useChange(error => {
    const code = codeOf(error);
    setRefusedCode(code);
    // Its words stand under the field alone.
    if (shortCodeProblemOf(code)) onProblemAt('Details');
    onFailure(error);
  }, TESTS_PROBLEMS);

  const lost = useLostRecord<OpenedCatalogTest>(options.listed);

  function clear() {
    setProblems([]);
    setRefusedCode(null);
    setSaved(false);
  }

  function set(patch: Partial<TestForm>) {
    setSaved(false);
    form.set(patch);
  }

  /** A newer state of the test takes the place of the one that was typed over, and what was typed since stays over it. */
  function take(newer: OpenedCatalogTest, before: TestForm, typed = latest.current.form.values) {
    const now = formOf(newer);
    const { merged, clashes } = mergeTyping(before, typed, now);
    setTest(newer);
    form.discard();
    form.set(changesOf(merged, now, sameContent));
    if (clashes.length > 0) setProblem(clashWords(clashes));
  }

  async function save() {
    clear();
    const sent = form.values;
    const made = requestOf(sent, departmentOf(sent));
    if ('problem' in made) return setProblem(made.problem);
    const wrong = parameterProblems(sent.parameters);
    if (wrong.length > 0) {
      setProblems(wrong);
      onProblemAt('Parameters');
      return setProblem('Some parameters need fixing. What needs fixing is shown beside them.');
    }
    const missing = test ? null : newTest.missing();
    if (missing) return setProblem(missing);

    // As the server will say it: nobody is told that they were overtaken by themselves.
    const asSent = formOf({ ...made, content: { ...made.content, parameters: trimmedNames(sent.parameters) } });
    const isSent = (one: CatalogTest) => holdsSent(one.content, made.content);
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
      // First, since the new test's figures are read once, when it shows.
      if (!test) await newTest.saved(answer.test);
    } finally {
      const now = latest.current.test ?? held;
      const marks = { outsourced: isVendorChoice(newTest.source), defaultSourceName: null };
      const typedSince = changesOf(latest.current.form.values, sent, sameContent);
      take(now ? withMarks(answer.test, now) : { ...answer.test, ...marks }, asSent, { ...asSent, ...typedSince });
      if (test) onChanged();
      else onMade(answer.test.id);
    }
    setSaved(true);
  }

  /** Only what was typed here goes over what the server holds by now. */
  async function overHeld(read: OpenedCatalogTest, typed: TestForm) {
    const held = await api.getCatalogTest(read.id);
    const before = formOf(read);
    const { merged, clashes } = mergeTyping(before, typed, formOf(held));
    if (clashes.length > 0) {
      take(held, before);
      return { problem: clashWords(clashes) };
    }
    const made = requestOf(merged, departmentOf(merged));
    return 'problem' in made ? made : { ...made, content: withEntryOrder(made.content, held.content) };
  }

  return {
    test,
    reading,
    form: { ...form, set },
    problems,
    problem,
    refusedCode,
    busy,
    /** Nothing was typed since it was sent. */
    isSaved: isSaved && !form.changed,
    save: (event?: { preventDefault: () => void }) => run(event, save),
    discard() {
      clear();
      setProblem(null);
      form.discard();
    },
    /** The server has answered a save of one parameter's rules. */
    rulesSaved(answered: CatalogTest, code: string) {
      const { test: now, form } = latest.current;
      const saved = (form: TestForm) => withRulesOf(form, answered, code);
      if (now) take(withMarks(answered, now), saved(formOf(now)), saved(form.values));
      onChanged();
    },
    /** They may be in force all the same: what marks results has to show. */
    rulesRefused(error: unknown) {
      onFailure(error);
      if (codeOf(error) === 'SERVER_ERROR') reading.read();
    },
    /** The test runs elsewhere now. */
    moved: (place: Pick<OpenedCatalogTest, 'defaultSourceId' | 'outsourced' | 'defaultSourceName'>) =>
      setTest(now => now && { ...now, ...place }),
    isNew: testId === null && test === null,
  };
}

/** The rules that were just saved here are no one else's change. */
function withRulesOf(form: TestForm, { content }: CatalogTest, code: string): TestForm {
  const rules = content.parameters.find(one => one.code === code)?.rules;
  if (!rules) return form;
  return { ...form, parameters: form.parameters.map(one => (one.code === code ? { ...one, rules } : one)) };
}

const clashWords = (clashes: readonly string[]) =>
  `Someone else has changed the same since you opened this test, so it is not saved yet. It now says: ${clashes.join(' · ')}. Save puts what you typed in its place.`;

/** A change of a test's content answers without what only its reading tells, and never moves the test. */
const withMarks = (answered: CatalogTest, now: OpenedCatalogTest): OpenedCatalogTest => ({
  ...now,
  ...answered,
  defaultSourceId: now.defaultSourceId,
});

function useReading({ api, testId, onFailure }: Options, onRead: (test: OpenedCatalogTest) => void) {
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewest();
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
