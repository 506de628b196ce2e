import type { Type } from '@angular/core';
import { AddonModGlossaryProvider } from './services/glossary';
import { AddonModGlossaryHelperProvider } from './services/glossary-helper';
import { AddonModGlossaryOfflineProvider } from './services/glossary-offline';
import { AddonModGlossarySyncProvider } from './services/glossary-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_MOD_GLOSSARY_SERVICES: Type<unknown>[] = [
  AddonModGlossaryProvider,
  AddonModGlossaryOfflineProvider,
  AddonModGlossarySyncProvider,
  AddonModGlossaryHelperProvider,
];
