export * from './local-audit-log.ts';
export * from './upload-audit.ts';
