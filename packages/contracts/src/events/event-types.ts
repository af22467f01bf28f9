// Lists all types of events. Each type says which kind of record changes, whether a computer or the server writes the event, and
// the payload's version.

export interface EventTypeInfo<Kind extends string = string> {
  /** The kind of record that events of this type change. */
  aggregateType: Kind;
  origin: 'computer' | 'server';
  /**
   * The payload version of new entries. When the payload's format changes, increase the version and add an upcaster, which
   * converts payloads of the previous version.
   */
  version: number;
  sentToComputers: boolean;
  /** True if older versions of the application are allowed to ignore events of this type. */
  skippable: boolean;
  /** Functions that convert a payload to the next version. Each key is the version from which the function converts. */
  upcasters: Readonly<Record<number, (payload: unknown) => unknown>>;
}

export type EventTypeRegistry = Readonly<Record<string, EventTypeInfo>>;

const row = <Kind extends string>(
  aggregateType: Kind,
  origin: EventTypeInfo['origin'],
  sentToComputers: boolean,
): EventTypeInfo<Kind> => ({
  aggregateType,
  origin,
  version: 1,
  sentToComputers,
  skippable: false,
  upcasters: {},
});

/** An event that a computer records and that all computers of the lab receive. */
export const computerEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'computer', true);

/** An event that the server creates and sends to the lab's computers. */
export const serverEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'server', true);

/** An event that a lab computer sends and only the server receives, such as an entry in a vendor's account. */
export const serverOnlyEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'computer', false);

/** An event that the server records for itself. The lab's computers neither send nor receive it. */
export const serverOnlyServerEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'server', false);

export const EVENT_TYPES = {
  PatientRegistered: computerEvent('patient'),
  PatientDetailsUpdated: computerEvent('patient'),
  PatientInvoiceIssued: computerEvent('patient-invoice'),
  PatientPaymentTaken: computerEvent('patient-payment'),
  PatientRefundGiven: computerEvent('patient-refund'),
  PatientInvoiceCancelled: computerEvent('patient-invoice-cancellation'),
  PatientInvoiceDiscountDecided: serverEvent('patient-invoice-discount-decision'),
  PatientOrderOpened: computerEvent('patient-order'),
  LabTestSampleCollected: computerEvent('lab-test-log'),
  LabTestSampleRejected: computerEvent('lab-test-log'),
  LabTestSampleCollectionUndone: computerEvent('lab-test-log'),
  LabTestResultsSaved: computerEvent('lab-test-log'),
  LabTestSubmitted: computerEvent('lab-test-log'),
  LabTestReleased: computerEvent('lab-test-log'),
  LabTestSentBack: computerEvent('lab-test-log'),
  LabTestRevised: computerEvent('lab-test-log'),
  LabTestMarkedNotDone: computerEvent('lab-test-log'),
  LabTestReopened: computerEvent('lab-test-log'),
  LabTestSloBreachReasonAdded: computerEvent('lab-test-log'),
  LabTestClaimed: computerEvent('lab-test-log'),
  LabTestSourceChanged: computerEvent('lab-test-log'),
  PatientInvoiceHandedOver: computerEvent('patient-invoice-handover'),
  VoucherEntryRecorded: computerEvent('voucher-entry'),
  VoucherEntryVoided: computerEvent('voucher-entry-void'),
  CashDrawerCounted: computerEvent('cash-drawer-count'),
  CashDrawerCashRemoved: computerEvent('cash-drawer-removal'),
  VendorInvoiceReceived: serverOnlyEvent('vendor-entry'),
  VendorOpeningBalanceSet: serverOnlyEvent('vendor-entry'),
  VendorEntryVoided: serverOnlyEvent('vendor-entry-void'),
  ClientPaymentRecorded: serverOnlyServerEvent('client-payment'),
  ClientOpeningBalanceSet: serverOnlyServerEvent('client-opening-balance'),
  ClientOpeningBalanceVoided: serverOnlyServerEvent('client-opening-balance-void'),
  TestSourceRateAdded: serverOnlyServerEvent('test-source-rate'),
  MonthClosed: serverOnlyServerEvent('money-month'),
  SnapshotRevised: serverEvent('snapshot'),
  FlagRaised: serverEvent('flag'),
  FlagSettled: computerEvent('flag'),
  LabTestChainChosen: serverEvent('lab-test-chain'),
} satisfies EventTypeRegistry;
export type EventType = keyof typeof EVENT_TYPES;

/**
 * Kinds of record that computers send to the server but don't receive in a sync. The server's warnings (flags) about such records
 * aren't synced either. Screens request both from the server.
 */
export const SERVER_ONLY_RECORDS: ReadonlySet<string> = new Set(['vendor-entry', 'vendor-entry-void']);

export function eventTypeInfo(type: string, registry: EventTypeRegistry = EVENT_TYPES): EventTypeInfo | undefined {
  // A plain `registry[type]` would also find inherited names such as "constructor".
  return Object.hasOwn(registry, type) ? registry[type] : undefined;
}

/**
 * The payload version for new events of a type. An event keeps its version, even if the application is updated before the event
 * is sent.
 */
export function eventTypeSchemaVersion(type: string, registry: EventTypeRegistry = EVENT_TYPES): number {
  const info = eventTypeInfo(type, registry);
  if (!info) throw new Error(`Unknown event type: ${type}`);
  return info.version;
}

/** Converts an older payload to the current version, step by step. A newer payload is returned unchanged. */
export function upcast(
  type: string,
  fromVersion: number,
  payload: unknown,
  registry: EventTypeRegistry = EVENT_TYPES,
): { payload: unknown; version: number } {
  const info = eventTypeInfo(type, registry);
  if (!info) throw new Error('NO_UPCASTER');
  let current = { payload, version: fromVersion };
  while (current.version < info.version) {
    const step = info.upcasters[current.version];
    if (!step) throw new Error('NO_UPCASTER');
    current = { payload: step(current.payload), version: current.version + 1 };
  }
  return current;
}

/**
 * Converts an older entry to the current format. If the entry can't be converted or is newer, it is returned unchanged. So
 * callers must check its `schemaVersion`.
 */
export function upgradeEntryIfPossible<Entry extends { type: string; schemaVersion: number; payload?: unknown }>(
  entry: Entry,
  registry: EventTypeRegistry = EVENT_TYPES,
): Entry {
  try {
    const { payload, version } = upcast(entry.type, entry.schemaVersion, entry.payload, registry);
    return version === entry.schemaVersion ? entry : { ...entry, payload, schemaVersion: version };
  } catch {
    // The payload is invalid, or there is no function to convert its version.
    return entry;
  }
}
