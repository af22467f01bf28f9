import type { Bridge } from '@orvane/requests';

/**
 * Returns an `api` that avoids duplicate requests for the data listed below. If several components request the same data at the
 * same moment, only one request is sent. Don't modify the response, because the components share it.
 */
export const withSharedReads = (api: Bridge): Bridge =>
  // The functions of `api` can't be replaced, because it is frozen. So this creates a new object that inherits all other
  // functions from `api`.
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
    // Only identical requests that are sent at the same moment share a response. A request made after a change must get new data.
    setTimeout(() => asked.delete(question));
    return answer;
  };
}
