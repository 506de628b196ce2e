import { CoreSiteError, type CoreSiteErrorOptions } from './site-error';

export interface CoreLoginErrorOptions extends CoreSiteErrorOptions {
  /** Heads the alert. */
  title?: string;
  /** Whether trying the other protocol or a guessed address is of no use. */
  critical?: boolean;
  /** Whether the session ended with it. */
  loggedOut?: boolean;
}

/** An address is no usable site, or somebody could not log in there. */
export class CoreLoginError extends CoreSiteError {
  readonly title?: string;
  readonly critical?: boolean;
  readonly loggedout?: boolean;

  constructor(options: CoreLoginErrorOptions) {
    super(options);
    this.title = options.title;
    this.critical = options.critical;
    this.loggedout = options.loggedOut;
  }
}
