export * from './background.ts';
export * from './boxes.ts';
export * from './faces.ts';
export * from './fields.ts';
export * from './layout.ts';
export * from './printed.ts';
export * from './shapes.ts';
export * from './templates.ts';
