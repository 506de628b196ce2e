import { CoreError } from './error';

/** The item cannot be synchronised now because somebody is working on it. */
export class CoreSyncBlockedError extends CoreError {}
