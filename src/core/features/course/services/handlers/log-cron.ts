import { Injectable } from '@angular/core';
import type { CoreCronHandler } from '@/core/services/cron-delegate';
import { CoreSites } from '@/core/services/sites';
import { makeSingletonProxy } from '@/core/singletons';
import { CoreCourse } from '../course';

const INTERVAL = 240000;

/** Regularly tells the site that the user is active, so that others see him or her online. */
@Injectable({ providedIn: 'root' })
export class CoreCourseLogCronHandlerService implements CoreCronHandler {
  readonly name = 'CoreCourseLogCronHandler';

  async execute(siteId?: string): Promise<void> {
    if (!siteId && !CoreSites.isLoggedIn()) return;
    await CoreCourse.logView(await CoreSites.getSiteHomeId(siteId), undefined, siteId);
  }

  isSync(): boolean {
    return false;
  }

  getInterval(): number {
    return INTERVAL;
  }
}

export const CoreCourseLogCronHandler = makeSingletonProxy(CoreCourseLogCronHandlerService);
