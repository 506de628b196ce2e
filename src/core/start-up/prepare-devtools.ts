import { CoreConstants } from '@/core/constants';
import { CoreApp } from '@/core/services/app';
import { CoreConfig } from '@/core/services/config';
import { CoreCustomURLSchemes } from '@/core/services/custom-url-schemes';
import { CoreDB } from '@/core/services/db';

/** Puts the services that one asks most into the console's reach. */
export function prepareDevTools(): void {
  if (!CoreConstants.enableDevTools) return;
  Object.assign(window, { appProvider: CoreApp, configProvider: CoreConfig, dbProvider: CoreDB, urlSchemes: CoreCustomURLSchemes });
}
