declare global {
  interface Window { databaseWorker?: Worker }
}

// Loaded with the polyfills: SQLite gets ready while the browser still loads the app.
window.databaseWorker = new Worker(new URL('../workers/db.worker', import.meta.url), { type: 'module' });

export {};
