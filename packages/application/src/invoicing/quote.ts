import type { CatalogReader, Clock, CounterContext, InvoicingSetupReader } from '../store/index.ts';
import type { PatientInvoiceDraft, PricedDraft } from './draft.ts';
import { readCatalog, readSetup } from './held-setup.ts';
import { priceDraft } from './pricing.ts';

/** Calculates the prices of an invoice while it is entered at the front desk. The invoice may have no items yet. */
export class QuotePatientInvoice {
  readonly #deps: { clock: Clock; setup: InvoicingSetupReader; catalog: CatalogReader };

  constructor(deps: { clock: Clock; setup: InvoicingSetupReader; catalog: CatalogReader }) {
    this.#deps = deps;
  }

  async execute(ctx: Pick<CounterContext, 'discountLimitBp'>, draft: PatientInvoiceDraft): Promise<PricedDraft> {
    const setup = await readSetup(this.#deps.setup);
    const catalog = await readCatalog(this.#deps.catalog);
    return priceDraft(ctx, draft, setup, catalog, this.#deps.clock.now());
  }
}
