import type { ActivatedRouteSnapshot, Route, RouterStateSnapshot, UrlSegment, UrlTree } from '@angular/router';
import { PARTICIPANTS_PAGE_NAME } from '@/core/features/user/constants';
import { CoreNavigator } from '@/core/services/navigator';
import { Router } from '@/core/singletons';
import { ADDON_COMPETENCY_COMPETENCIES_PAGE } from '../constants';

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

/**
 * Leads from "course/5/competencies?userId=8" to "course/5/participants/8/competencies". With one path for all, the
 * page of one user, if it is still open, would be taken for the page of the next one.
 */
export function toParticipant({ queryParams }: ActivatedRouteSnapshot, { url }: RouterStateSnapshot): UrlTree | true {
  const userId = Number(queryParams['userId']);
  if (!userId) return true;
  const page = `/${ADDON_COMPETENCY_COMPETENCIES_PAGE}`;
  return Router.parseUrl(url.replace(page, `/${PARTICIPANTS_PAGE_NAME}/${userId}${page}`));
}
