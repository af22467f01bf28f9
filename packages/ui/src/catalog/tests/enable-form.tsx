import type { CatalogTest, MasterOffer } from '@orvane/contracts';
import { Notice, SaveBar, TextField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useChange } from '../../records/use-change.ts';
import type { ReportDraft } from '../../saving/unsaved-typing.ts';
import { useDraft } from '../../saving/use-draft.ts';
import { codeOf } from '../../words/refusal.ts';
import { shortCodeProblemOf, TESTS_PROBLEMS } from '../catalog-problems.ts';
import { paiseOf, priceText } from '../price-text.ts';
import { MakeSource } from '../sources/make-source.tsx';
import { sourceRefOf } from '../sources/source-choice.ts';
import { useSourceAndCostFields } from '../sources/use-source-and-cost-fields.tsx';
import type { Sources } from '../sources/use-source-kit.ts';
import type { SourceBridge } from '../sources/vendors.ts';

type EnableFormProps = {
  offer: MasterOffer;
  api: SourceBridge;
  sources: Sources;
  seesCosts: boolean;
  /**
   * Called after the test was added to the lab. `costRefusal` is the error if the test's cost couldn't be saved, and null
   * otherwise.
   */
  onDone: (test: CatalogTest, costRefusal: unknown) => void;
  onClose: () => void;
  onDraft: ReportDraft;
  onFailure: (error: unknown) => void;
  /** Called if the user tries to add a test that the lab already has. */
  onAlreadyOn: () => void;
};

/**
 * The form that adds a test of the master catalog (`offer`) to the lab's tests, at the lab's own price. Pass a new `key` for each
 * `offer`.
 */
export function EnableForm(props: EnableFormProps) {
  const { offer, api, sources, seesCosts, onDone, onClose, onDraft, onFailure, onAlreadyOn } = props;
  const { suggestedPricePaise } = offer;
  const [price, setPrice] = useState('');
  const [shortCode, setShortCode] = useState(offer.shortCode);
  const place = useSourceAndCostFields({ api, sources, seesCosts });
  const [refusedCode, setRefusedCode] = useState<string | null>(null);
  const { submit, busy, problem, setProblem } = useChange(error => {
    const code = codeOf(error);
    setRefusedCode(code);
    onFailure(error);
    if (code === 'ALREADY_TURNED_ON') onAlreadyOn();
  }, TESTS_PROBLEMS);
  useDraft(onDraft, price.trim() !== '' || shortCode !== offer.shortCode || place.isTouched);

  async function save() {
    setRefusedCode(null);
    const pricePaise = paiseOf(price);
    if (typeof pricePaise !== 'number') {
      return setProblem('Enter the price in rupees, such as 420 or 420.50. Every lab sets its own price.');
    }
    if (place.isCostUnreadable) return setProblem('Enter the cost in rupees, such as 120 or 95.50, or leave it empty.');
    const code = shortCode.trim();
    const made = await api.enable(offer.id, pricePaise, code === offer.shortCode ? undefined : code, sourceRefOf(place.source));
    let refusal: unknown = null;
    // The test was added to the lab, even if saving its cost fails.
    await place.saveCost(made).catch(error => (refusal = error));
    onDone(made, refusal);
  }

  if (place.making) return <MakeSource kind={place.making} {...place.makingForm} />;
  const shortCodeProblem = shortCodeProblemOf(refusedCode);
  return (
    <form
      aria-label={`Enable ${offer.name}`}
      noValidate
      onSubmit={event => submit(event, save)}
      className="grid gap-3 [--pane-ground:var(--color-paper)]"
    >
      <p className="text-small text-muted">
        Your lab gets its own copy, which you can change.{' '}
        {suggestedPricePaise === null
          ? 'Set your price for it.'
          : `The master suggests ${priceText(suggestedPricePaise)}; set your own price.`}
      </p>
      <div className="grid grid-cols-2 items-start gap-3">
        <TextField
          label="Price (₹)"
          inputMode="decimal"
          autoFocus
          value={price}
          onChange={event => setPrice(event.target.value)}
        />
        <div>
          <TextField label="Short code" maxLength={30} value={shortCode} onChange={event => setShortCode(event.target.value)} />
          {shortCodeProblem && <Notice tone="problem">{shortCodeProblem}</Notice>}
        </div>
        {place.fields}
      </div>
      <SaveBar busy={busy} dirty isNew problem={shortCodeProblem ? null : problem} onCancel={onClose} />
    </form>
  );
}
