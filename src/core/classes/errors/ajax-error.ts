import { CoreError } from './error';

/** A call without a token got no usable answer. */
export class CoreAjaxError extends CoreError {}
