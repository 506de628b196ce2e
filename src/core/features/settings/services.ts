import type { Type } from '@angular/core';
import { CoreSettingsDelegateService } from './services/settings-delegate';
import { CoreSettingsHelperProvider } from './services/settings-helper';

/** What the scripts of site plugins can use of this feature. */
export const CORE_SETTINGS_SERVICES: Type<unknown>[] = [CoreSettingsDelegateService, CoreSettingsHelperProvider];
