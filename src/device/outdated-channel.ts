/** The service worker says something here when the server lacks a part of the app that runs. */
export const OUTDATED_CHANNEL = 'app-outdated';
