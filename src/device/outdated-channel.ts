/**
 * The service worker sends a message to this channel when the server no longer has a part of the running version of the
 * app.
 */
export const OUTDATED_CHANNEL = 'app-outdated';
