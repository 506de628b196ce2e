import type { Route, UrlSegment } from '@angular/router';
import { CoreNavigator } from '@/core/services/navigator';
import { Router } from '@/core/singletons';

/**
 * Whether "course/5/competencies" means the tab of the course that is open. Else it is a page of its own: when it comes
 * from a link or a notification, or when it is about somebody else.
 */
export function isCourseTab(_: Route, segments: UrlSegment[]): boolean {
  const url = Router.currentNavigation()?.extractedUrl;
  if (segments.length > 1 || !url || 'userId' in url.queryParams) return false;
  const [path] = Router.serializeUrl(url).split(/[?#]/, 1);
  return CoreNavigator.getRouteDepth(path.slice(0, path.lastIndexOf('/'))) > 0;
}
