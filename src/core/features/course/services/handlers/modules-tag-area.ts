/*
 * Connects tagged activities to the shared tag feed: the site's HTML is parsed by the tag helper,
 * and the feed component of the tag feature displays the resulting items. Nothing here is specific
 * to a type of activity.
 */
import { Injectable, type Type } from '@angular/core';
import type { CoreTagAreaHandler } from '@/core/features/tag/services/tag-area-delegate';
import { CoreTagHelper } from '@/core/features/tag/services/tag-helper';
import type { CoreTagFeedItem } from '@/core/features/tag/types';
import { makeSingletonProxy } from '@/core/singletons';

/** Shows the activities that have a tag. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModulesTagAreaHandlerService implements CoreTagAreaHandler {
  readonly name = 'CoreCourseModulesTagAreaHandler';
  readonly type = 'core/course_modules';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  parseContent(content: string): CoreTagFeedItem[] {
    return CoreTagHelper.parseFeedContent(content);
  }

  async getComponent(): Promise<Type<unknown>> {
    // The dynamic import loads the module when the component is first requested, not at startup.
    return (await import('@/core/features/tag/components/components.module')).CoreTagFeedComponent;
  }
}

export const CoreCourseModulesTagAreaHandler = makeSingletonProxy(CoreCourseModulesTagAreaHandlerService);
