import { type ModuleWithProviders, NgModule } from '@angular/core';
import { type Route, type Routes, type UrlMatchResult, UrlSegment } from '@angular/router';
import { type CoreRoutesRegistration, CoreRoutesRegistry } from '@/core/classes/routes';

/** First part of the paths of all pages about courses. */
export const COURSE_FEATURE_PAGE = 'course';
/** Path of a course, relative to the one above. */
export const COURSE_INDEX_PATH = ':courseId';
/** Path of the tab with the contents, relative to the course. */
export const COURSE_CONTENTS_TAB = 'contents';

const COPY = 'deep';
const COURSE_INDEX_ROUTES = new CoreRoutesRegistry('COURSE_INDEX_ROUTES');
const COURSE_CONTENTS_ROUTES = new CoreRoutesRegistry('COURSE_CONTENTS_ROUTES');

/** Features add their tabs of courses here and, as `siblings`, pages that open above a course. */
@NgModule({})
export class CoreCourseIndexRoutingModule {
  static forChild(routes: Routes | CoreRoutesRegistration): ModuleWithProviders<CoreCourseIndexRoutingModule> {
    return { ngModule: CoreCourseIndexRoutingModule, providers: [COURSE_INDEX_ROUTES.add(routes)] };
  }
}

/** Features add pages of activities here that tablets show beside the contents of a course. */
@NgModule({})
export class CoreCourseContentsRoutingModule {
  static forChild(routes: Routes | CoreRoutesRegistration): ModuleWithProviders<CoreCourseContentsRoutingModule> {
    return { ngModule: CoreCourseContentsRoutingModule, providers: [COURSE_CONTENTS_ROUTES.add(routes)] };
  }
}

// The following functions can only be called while Angular is injecting something, as `buildRoutes` does.

export function resolveIndexRoutes(): Required<CoreRoutesRegistration> {
  return COURSE_INDEX_ROUTES.resolve();
}

export function resolveContentsRoutes(): Required<CoreRoutesRegistration> {
  return COURSE_CONTENTS_ROUTES.resolve();
}

/**
 * Matches "course", "course/deep", "course/deep/deep" and so on. This way, the same course can be opened again above
 * itself. With the same path, the router would go back to the page that is open already.
 */
export function matchCoursePages(segments: UrlSegment[]): UrlMatchResult | null {
  if (segments[0]?.path !== COURSE_FEATURE_PAGE) return null;
  const end = segments.findIndex(({ path }, index) => index > 0 && path !== COPY);
  const consumed = end < 0 ? segments : segments.slice(0, end);
  return { consumed, posParams: { copy: new UrlSegment(String(consumed.length - 1), {}) } };
}

/** For pages of activities that open above the contents of a course, also of one that is open above itself. */
export const routeAboveContents = (routes: Routes): Route => ({
  matcher: matchCoursePages,
  children: [{ path: `${COURSE_INDEX_PATH}/${COURSE_CONTENTS_TAB}`, children: routes }],
});
