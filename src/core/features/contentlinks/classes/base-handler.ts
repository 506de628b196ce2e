import type {
  CoreContentLinksData,
  CoreContentLinksHandler,
  CoreContentLinksParams,
  CoreLinkHandlerAction,
} from '../types';

/** Base of the handlers of links. It recognises addresses by a regular expression. */
export class CoreContentLinksHandlerBase implements CoreContentLinksHandler {
  name = 'CoreContentLinksHandlerBase';
  priority = 0;
  /** Can match any part of the address. */
  pattern?: RegExp;
  featureName?: string;
  checkAllUsers = false;

  handles(url: string): boolean {
    return !!this.pattern && url.search(this.pattern) >= 0;
  }

  getSiteUrl(url: string): string | undefined {
    return this.pattern && this.handles(url) ? url.slice(0, url.search(this.pattern)) : undefined;
  }

  isEnabled(
    siteId: string,
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
  ): boolean | Promise<boolean> {
    void [siteId, url, params, courseId];
    return true;
  }

  getActions(
    siteIds: string[],
    url: string,
    params: CoreContentLinksParams,
    courseId?: number,
    data?: CoreContentLinksData,
  ): CoreLinkHandlerAction[] | Promise<CoreLinkHandlerAction[]> {
    void [siteIds, url, params, courseId, data];
    return [];
  }
}

/** The course to which a link belongs: the one in which it was found or, without that, the one in its address. */
export function getLinkCourseId({ courseid, cid }: CoreContentLinksParams, courseId?: number): number | undefined {
  return courseId || Number(courseid || cid) || undefined;
}
