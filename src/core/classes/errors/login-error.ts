import { CoreSiteError, type CoreSiteErrorOptions } from './site-error';

export interface CoreLoginErrorOptions extends CoreSiteErrorOptions {
  /** Title of the alert. */
  title?: string;
  /** Whether there is no point in trying the other protocol or a similar address. */
  critical?: boolean;
  /** Whether the user was logged out because of the error. */
  loggedOut?: boolean;
}

/** The address doesn't belong to a site that can be used, or the user could not log in there. */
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
