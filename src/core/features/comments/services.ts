import type { Type } from '@angular/core';
import { CoreCommentsProvider } from './services/comments';
import { CoreCommentsOfflineProvider } from './services/comments-offline';
import { CoreCommentsSyncProvider } from './services/comments-sync';

/** What the scripts of site plugins can use of this feature. */
export const CORE_COMMENTS_SERVICES: Type<unknown>[] = [
  CoreCommentsOfflineProvider,
  CoreCommentsSyncProvider,
  CoreCommentsProvider,
];
