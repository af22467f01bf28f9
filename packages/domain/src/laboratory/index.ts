export * from './lab-event-check.ts';
export * from './lab-events.ts';
export * from './marks.ts';
export * from './test-chains.ts';
export * from './test-state.ts';
