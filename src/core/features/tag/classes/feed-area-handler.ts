import type { Type } from '@angular/core';
import type { CoreTagAreaHandler } from '../services/tag-area-delegate';
import type { CoreTagFeedItem } from '../types';

/** Base for areas of which the site sends a list of links, as most do. */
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
