/** Everything that the app and a site have to agree on. */
export * from './batch';
export * from './characters';
export * from './drag-questions';
export * from './errors';
export * from './form-fields';
export * from './page-report';
export * from './paths';
export * from './settings';
export * from './support';
export * from './upload';
