// These limits are defined in the domain package, from where screens can import them without loading zod.
export { REASON_MAX, REMARK_MAX } from '@orvane/domain';
export * from './access/index.ts';
export * from './audit/index.ts';
export * from './catalog/index.ts';
export * from './company/index.ts';
export * from './documents/index.ts';
export * from './events/index.ts';
// `events/index.ts` doesn't export `payloads.ts`, to avoid circular imports: `payloads.ts` imports from many other folders.
export * from './events/payloads.ts';
export * from './finance/index.ts';
export * from './flags/index.ts';
export * from './invoicing/index.ts';
export * from './lab-setup/index.ts';
export * from './laboratory/index.ts';
export * from './letterhead/index.ts';
export * from './patients/index.ts';
export * from './shared/index.ts';
export * from './staff/index.ts';
export * from './sync/index.ts';
