import { CoreError } from './error';

/** A call to a site without a token has failed, or got an answer that can't be used. */
export class CoreAjaxError extends CoreError {}
