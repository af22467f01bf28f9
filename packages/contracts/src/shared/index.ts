export * from './default-letterhead.ts';
export * from './fields.ts';
export * from './ids.ts';
export * from './lab-details.ts';
export * from './pictures.ts';
export * from './text.ts';
