import type { Type } from '@angular/core';
import type { CoreTagAreaHandler } from '../services/tag-area-delegate';
import type { CoreTagFeedItem } from '../types';

/** Base for kinds of items that the site sends as a list of links, as it does for most. */
export abstract class CoreTagFeedAreaHandler implements CoreTagAreaHandler {
  abstract name: string;
  abstract type: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async parseContent(content: string): Promise<CoreTagFeedItem[]> {
    return (await import('../services/tag-helper')).CoreTagHelper.parseFeedContent(content);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('../components/components.module')).CoreTagFeedComponent;
  }
}
