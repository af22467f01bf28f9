/*
 * Shows the form for one package and saves it. The typed texts and the picked tests are held by
 * two separate hooks, and `values` joins them for the figures, the checks and the request.
 * Submitting goes through `submit`, which first looks at the text left in the test box, then
 * `save`, which validates, sends the request and settles both hooks. A saved package is read from
 * the server again before it is changed, while a new one is created through `makeOnce`.
 */
import type { CatalogTest, Package, PackageRequest } from '@orvane/contracts';
import { isOneOfNames } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, DetailPane, Notice, RecordCard, SaveBar, Section, SectionCards, TextField } from '@orvane/ui-kit';
import { type FormEvent, type ReactNode, useId, useRef, useState } from 'react';
import { inSide, type Place } from '../../look/page-slots.tsx';
import { useTestCodeBox } from '../../reading/use-test-code-box.ts';
import { containsSentValues, equalIgnoringEmptyFields } from '../../records/equal-ignoring-empty-fields.ts';
import { useChange } from '../../records/use-change.ts';
import { useMakeOnce } from '../../records/use-make-once.ts';
import { useRecordForm } from '../../records/use-record-form.ts';
import { useTickedItems } from '../../records/use-ticked-items.ts';
import { runOneAfterAnother } from '../../saving/run-one-after-another.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { count } from '../../words/count.ts';
import { codeOf } from '../../words/refusal.ts';
import { shortCodeProblemOf, TESTS_PROBLEMS } from '../catalog-problems.ts';
import { useSavedRecord } from '../use-saved-record.ts';
import { PackageCheckList } from './package-check-list.tsx';
import { PackageFigures } from './package-figures.tsx';
import { BLANK, buildPackageRequest, formOf, readPackage, typedPrice } from './package-form.ts';
import { PackageTests } from './package-tests.tsx';
import { wordsOf } from './package-texts.ts';
import { useTestCosts } from './use-test-costs.ts';

type PackageEditorProps = {
  /** The package as last loaded, or undefined for a new one. */
  pkg: Package | undefined;
  tests: readonly CatalogTest[];
  packages: readonly Package[];
  api: Pick<Bridge, 'savePackage' | 'listPackages' | 'testSourceRates'>;
  canChange: boolean;
  seesCosts: boolean;
  onSaved: (saved: Package) => void;
  onFailure: (error: unknown) => void;
  onDraft: ReportDraft;
  onSwitchActive?: (() => void) | undefined;
  /** Closes the editor without saving. Called only for a new package of tests. */
  onCancel: () => void;
  side: Place;
  saveSide: Place;
  cardSteps?: ReactNode;
};

/**
 * The editor for one package. Pass a new `key` whenever a package is opened. Keep the `key` when a new package is saved, so that
 * text typed during the save stays.
 */
export function PackageEditor(props: PackageEditorProps) {
  const { tests, packages, api, canChange, seesCosts, side } = props;
  const { record: pkg, keep } = useSavedRecord(props.pkg);
  // The test ids are split off because `useTickedItems` tracks them, while `useRecordForm` tracks
  // only the texts.
  const { testIds: savedIds, ...texts } = pkg ? formOf(pkg) : BLANK;
  const form = useRecordForm(texts);
  const contents = useTickedItems(savedIds);
  const testIds = contents.ticked;
  const values = { ...form.values, testIds };
  // The order of the tests is saved too, so a different order counts as a change.
  const changed = form.changed || !equalIgnoringEmptyFields(testIds, savedIds);
  // Without `api`, the hook can't request costs that the user may not see.
  const costs = useTestCosts(seesCosts ? api : null, tests, testIds);
  // The code of the last refusal is kept apart from `problem`, so that a refused short code can be
  // explained right under its box.
  const [refusedCode, setRefusedCode] = useState<string | null>(null);
  const { run, busy, problem, setProblem } = useChange(error => {
    setRefusedCode(codeOf(error));
    props.onFailure(error);
  }, TESTS_PROBLEMS);

  // Tests that are no longer in the catalog are dropped here, so this can be shorter than
  // `testIds`. `values` still holds their ids.
  const inForm = testIds.flatMap(id => tests.find(test => test.id === id) ?? []);
  const codeBox = useRef<HTMLInputElement>(null);
  const codes = useTestCodeBox();

  useDraft(props.onDraft, changed);

  const makeOnce = useMakeOnce(packages);
  async function save() {
    // Removes the notice of an earlier refusal, which would otherwise stay under the short code
    // box during the new attempt.
    setRefusedCode(null);
    // Checks the form before any request is sent, so an empty name or an invalid price stops here.
    // For a saved package, `made` serves only as this check, and the request is built again below.
    const made = buildPackageRequest(values);
    if ('problem' in made) return setProblem(made.problem);
    // Fields that the user didn't change are taken from the server's current record.
    const request = pkg ? overHeld(await readPackage(api, pkg.id)) : made;
    // The merged values can differ from those checked above, so building the request can fail here
    // too.
    if ('problem' in request) return setProblem(request.problem);
    // Only a new package is sent as active. A separate button activates and deactivates saved packages.
    const saved = await (pkg ? api.savePackage({ ...request, id: pkg.id }) : make({ ...request, active: true }));
    keep(saved);
    codes.forgetTold();
    // `values` and `testIds` are those of the render in which the save began. Anything typed while
    // the request was running is therefore not settled as saved.
    form.settle(values);
    contents.settle(testIds);
    props.onSaved(saved);
  }

  // Puts the user's changes over the server's record. If the user changed only the name, and
  // someone else has raised the price from 420 to 450 since, the request has the new name and 450.
  const overHeld = (now: Package) =>
    buildPackageRequest({ ...formOf(now), ...form.changes, testIds: contents.onto(now.testIds) });
  const make = (request: PackageRequest) =>
    makeOnce({
      list: api.listPackages,
      isSent: one => containsSentValues(one, request),
      make: () => api.savePackage(request),
      // Saves the request over a package that exists already. `id` and `active` come last, so that
      // package keeps its own `active` instead of the true in the request.
      change: ({ id, active }) => api.savePackage({ ...request, id, active }),
    });

  function submit(event: FormEvent) {
    event.preventDefault();
    // Tells whether the text left in the test box adds nothing. For "CBC LFT", both short codes
    // must belong to tests in the form.
    const isThere = (text: string) =>
      wordsOf(text).every(word => inForm.some(({ content }) => isOneOfNames(word, [content.shortCode])));
    // If the leftover text stops the save, the focus moves to the test box so the user can deal
    // with it. Saves of an existing package are run under its id, which a new package doesn't have
    // yet.
    if (!busy && codes.stopsSave({ place: 'in the package', save: 'Save', isThere })) codeBox.current?.focus();
    else run(() => (pkg ? runOneAfterAnother(pkg.id, save) : save()));
  }

  const pricePaise = typedPrice(values);
  // If this has words for the refusal, the save bar gets null as its problem, so the user doesn't
  // read about it twice.
  const shortCodeProblem = shortCodeProblemOf(refusedCode);
  // The save bar is drawn outside the form element, so it needs the form's id to refer to it.
  const fields = useId();
  const text = (field: 'name' | 'shortCode' | 'price') => ({
    value: form.values[field],
    onChange: (event: { target: { value: string } }) => form.set({ [field]: event.target.value }),
  });

  return (
    <DetailPane title={pkg?.name ?? 'New package'} facts="Not saved yet" card={pkg && <PackageCard {...props} pkg={pkg} />}>
      <SectionCards>
        <PackageFigures pricePaise={pricePaise} tests={inForm} costs={costs} showsCosts={seesCosts} />
        <Section title="Tests">
          {inForm.length === 0 && !tests.some(({ active }) => active) ? (
            <p className="text-muted">You have no active tests yet. Add some tests first.</p>
          ) : (
            <PackageTests
              tests={tests}
              testIds={testIds}
              onChange={contents.set}
              codes={codes}
              boxRef={codeBox}
              costs={costs}
              showsCosts={seesCosts}
              pricePaise={pricePaise}
            />
          )}
        </Section>
        {inSide(
          <>
            <Section title="Package">
              <form id={fields} aria-label="Package" noValidate onSubmit={submit} className="grid grid-cols-2 items-start gap-3">
                <TextField label="Name" maxLength={100} autoFocus={!pkg} className="col-span-2" {...text('name')} />
                <div>
                  <TextField label="Short code" maxLength={30} {...text('shortCode')} />
                  {shortCodeProblem && <Notice tone="problem">{shortCodeProblem}</Notice>}
                </div>
                <TextField label="Price (₹)" inputMode="decimal" {...text('price')} />
              </form>
            </Section>
            {testIds.length > 0 && (
              <Section title="Checks">
                <PackageCheckList form={values} pkg={pkg} tests={tests} packages={packages} />
              </Section>
            )}
          </>,
          side,
        )}
      </SectionCards>
      {inSide(
        <SaveBar
          form={fields}
          busy={busy}
          dirty={changed}
          isNew={!pkg}
          disabled={!canChange}
          problem={shortCodeProblem ? null : problem}
          onCancel={props.onCancel}
          onDiscard={() => {
            // Texts, tests and messages are held in separate states, so each must be reset.
            // Without the last call, for example, the short code notice would outlast the
            // discarded code.
            form.discard();
            contents.discard();
            codes.forgetTold();
            setProblem(null);
            setRefusedCode(null);
          }}
        />,
        props.saveSide,
      )}
    </DetailPane>
  );
}

/**
 * Shows the saved record, not the typed values, so a new name appears here only after the save.
 * The button to deactivate or activate is left out if `onSwitchActive` isn't passed.
 */
function PackageCard({ pkg, canChange, onSwitchActive, cardSteps }: PackageEditorProps & { pkg: Package }) {
  return (
    <RecordCard
      label="Package card"
      title={pkg.name}
      aside={pkg.shortCode}
      line={`${count(pkg.testIds.length, 'test', 'tests')}${pkg.active ? '' : ' · Deactivated'}`}
      actions={
        <>
          {cardSteps}
          {onSwitchActive && (
            <Button size="sm" variant={pkg.active ? 'danger' : 'default'} disabled={!canChange} onClick={onSwitchActive}>
              {pkg.active ? 'Deactivate' : 'Activate'}
            </Button>
          )}
        </>
      }
    />
  );
}
