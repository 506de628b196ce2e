import type { Type } from '@angular/core';
import { CoreUserProvider } from './services/user';
import { CoreUserDelegateService } from './services/user-delegate';
import { CoreUserHelperProvider } from './services/user-helper';
import { CoreUserOfflineProvider } from './services/user-offline';
import { CoreUserProfileFieldDelegateService } from './services/user-profile-field-delegate';
import { CoreUserSyncProvider } from './services/user-sync';

/** What the scripts of site plugins can use of this feature. */
export const CORE_USER_SERVICES: Type<unknown>[] = [
  CoreUserDelegateService,
  CoreUserProfileFieldDelegateService,
  CoreUserProvider,
  CoreUserHelperProvider,
  CoreUserOfflineProvider,
  CoreUserSyncProvider,
];
