import { CoreUserSupportConfig } from './support-config';

/** Used as long as no site is known: there is no support that could be contacted. */
export class CoreUserSitelessSupportConfig extends CoreUserSupportConfig {
  canContactSupport(): boolean {
    return false;
  }

  getSupportPageUrl(): undefined {
    return undefined;
  }

  getSupportPageLang(): undefined {
    return undefined;
  }
}
