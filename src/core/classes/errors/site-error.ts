import type { CoreUserSupportConfig } from '@/core/classes/support/support-config';
import { CoreError } from './error';

export interface CoreSiteErrorOptions {
  /** Translated, for the user. */
  message: string;
  errorcode?: string;
  /** Text with HTML that is shown as details below the message. */
  errorDetails?: string;
  /** Whom the user can ask for help. */
  supportConfig?: CoreUserSupportConfig;
}

/** A site as a whole does not work, or not with this app. */
export class CoreSiteError extends CoreError {
  readonly errorcode?: string;
  readonly errorDetails?: string;
  readonly supportConfig?: CoreUserSupportConfig;

  constructor(options: CoreSiteErrorOptions) {
    super(options.message);
    this.errorcode = options.errorcode;
    this.errorDetails = options.errorDetails;
    this.supportConfig = options.supportConfig;
  }
}
