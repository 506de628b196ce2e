import type { Type } from '@angular/core';
import { AddonModFolderProvider } from './services/folder';
import { AddonModFolderHelperProvider } from './services/folder-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_FOLDER_SERVICES: Type<unknown>[] = [AddonModFolderProvider, AddonModFolderHelperProvider];
