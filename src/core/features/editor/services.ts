import type { Type } from '@angular/core';
import { CoreEditorOfflineProvider } from './services/editor-offline';

/** What the scripts of site plugins can use of this feature. */
export const CORE_EDITOR_SERVICES: Type<unknown>[] = [CoreEditorOfflineProvider];
