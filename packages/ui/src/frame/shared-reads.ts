import type { Bridge } from '@orvane/requests';

/**
 * The bridge, on which parts of the window that ask for the same lists in the same moment get one answer. On opening, the
 * frame and several blocks of Home want the day's invoices, which are large in a busy lab. An answer is for reading only.
 */
export const withSharedReads = (api: Bridge): Bridge =>
  // Made upon the bridge, whose own functions can't be replaced.
  Object.create(api, {
    workInvoiceList: { value: shared(api.workInvoiceList) },
    openWorkInvoices: { value: shared(api.openWorkInvoices) },
    counterLimits: { value: shared(api.counterLimits) },
    pendingCatalogTestUpdateReviewCount: { value: shared(api.pendingCatalogTestUpdateReviewCount) },
    listDiscountRequests: { value: shared(api.listDiscountRequests) },
    cashMismatches: { value: shared(api.cashMismatches) },
    salesSummary: { value: shared(api.salesSummary) },
    getPatientInvoice: { value: shared(api.getPatientInvoice) },
    listFlags: { value: shared(api.listFlags) },
  });

function shared<Args extends unknown[], Answer>(ask: (...args: Args) => Promise<Answer>): typeof ask {
  const asked = new Map<string, Promise<Answer>>();
  return (...args) => {
    const question = JSON.stringify(args);
    const underWay = asked.get(question);
    if (underWay) return underWay;
    const answer = ask(...args);
    asked.set(question, answer);
    // No longer: whoever asks after a change must hear of it.
    setTimeout(() => asked.delete(question));
    return answer;
  };
}
