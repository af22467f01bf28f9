// The registry of change-entry types: what each one changes, who makes it, and how its payload has grown.

export interface EventTypeInfo<Kind extends string = string> {
  /** The kind of record that an entry of this type belongs to. */
  aggregateType: Kind;
  origin: 'computer' | 'server';
  /** The payload version of new entries. When a payload's form changes, this goes up by one and an upcaster joins it. */
  version: number;
  sentToComputers: boolean;
  /** Whether an app that does not know the type may step past an entry of it. */
  skippable: boolean;
  /** By version: the step from a payload of that version to one of the next. */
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

/** Made on a computer and shared with every computer of the lab. */
export const computerEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'computer', true);

/** Written by the server and sent to computers. */
export const serverEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'server', true);

/** Pushed by a computer and kept on the server alone: vendors' accounts stay off the computers. */
export const serverOnlyEvent = <Kind extends string>(aggregateType: Kind) => row(aggregateType, 'computer', false);

/** Made and kept by the server: no computer pushes or receives it. */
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

/** Records that computers never hold: the server sends neither their entries nor anything on a flag raised on them. */
export const SERVER_ONLY_RECORDS: ReadonlySet<string> = new Set(['vendor-entry', 'vendor-entry-void']);

export function eventTypeInfo(type: string, registry: EventTypeRegistry = EVENT_TYPES): EventTypeInfo | undefined {
  // Not plain indexing, which would also find "constructor".
  return Object.hasOwn(registry, type) ? registry[type] : undefined;
}

/** The version at which a new entry is written; the entry keeps it for good, also while it waits to be pushed. */
export function eventTypeSchemaVersion(type: string, registry: EventTypeRegistry = EVENT_TYPES): number {
  const info = eventTypeInfo(type, registry);
  if (!info) throw new Error(`Unknown event type: ${type}`);
  return info.version;
}

/** Brings an older payload up to the registry's version, step by step. A newer one is given back untouched. */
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
 * The entry as the registry's version writes it. One that no step brings there is given back as it was written, and so is a
 * newer one: its version tells.
 */
export function upToDate<Entry extends { type: string; schemaVersion: number; payload?: unknown }>(
  entry: Entry,
  registry: EventTypeRegistry = EVENT_TYPES,
): Entry {
  try {
    const { payload, version } = upcast(entry.type, entry.schemaVersion, entry.payload, registry);
    return version === entry.schemaVersion ? entry : { ...entry, payload, schemaVersion: version };
  } catch {
    // No such step, or a payload that fits none.
    return entry;
  }
}
