import { CoreUserSupportConfig } from './support-config';

/** Nobody can be asked while no site is known. */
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
