import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { makeSingletonProxy } from '@/core/singletons';
import { CORE_COMMENTS_SYNC_INTERVAL } from '../../constants';

/** Sends comments made offline from time to time. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsSyncCronHandlerService implements CoreCronHandler {
  name = 'CoreCommentsSyncCronHandler';

  async execute(siteId?: string, force?: boolean): Promise<void> {
    const { CoreCommentsSync } = await import('../comments-sync');
    await CoreCommentsSync.syncAllComments(siteId, force);
  }

  getInterval(): number {
    return CORE_COMMENTS_SYNC_INTERVAL;
  }
}

export const CoreCommentsSyncCronHandler = makeSingletonProxy(CoreCommentsSyncCronHandlerService);
