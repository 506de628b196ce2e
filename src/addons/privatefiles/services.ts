import type { Type } from '@angular/core';
import { AddonPrivateFilesProvider } from './services/privatefiles';
import { AddonPrivateFilesHelperProvider } from './services/privatefiles-helper';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_PRIVATEFILES_SERVICES: Type<unknown>[] = [
  AddonPrivateFilesProvider,
  AddonPrivateFilesHelperProvider,
];
