import type { Type } from '@angular/core';
import { AddonNotesProvider } from './services/notes';
import { AddonNotesOfflineProvider } from './services/notes-offline';
import { AddonNotesSyncProvider } from './services/notes-sync';

/** What the scripts of site plugins can use of this feature. */
export const ADDON_NOTES_SERVICES: Type<unknown>[] = [
  AddonNotesProvider,
  AddonNotesOfflineProvider,
  AddonNotesSyncProvider,
];
