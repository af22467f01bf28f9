export { type LoadPhase, SLOW_AFTER_MS, useLoadPhase } from './load-phase.ts';
export { Loading, type LoadingProps, LoadSlow, type LoadSource, slowText } from './loading.tsx';
export { RecordPlaceholder } from './record-placeholder.tsx';
export { Spinner } from './spinner.tsx';
export { useLatest } from './use-latest.ts';
