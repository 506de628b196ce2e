import type { Type } from '@angular/core';
import { AddonMessageOutputDelegateService } from './services/messageoutput-delegate';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MESSAGEOUTPUT_SERVICES: Type<unknown>[] = [AddonMessageOutputDelegateService];
