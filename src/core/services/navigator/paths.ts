import type { ActivatedRouteSnapshot } from '@angular/router';

const MAIN_MENU = '/main';

export function isInMainMenu(path: string): boolean {
  return `${path}/`.startsWith(`${MAIN_MENU}/`);
}

/** The page name of the main-menu tab that a path belongs to. */
export function mainMenuTabOf(path: string): string | undefined {
  return path.match(/^\/main\/([^/]+)/)?.[1];
}

/** Opens the path of a site inside a tab; what names the tab itself is not nested in it once more. */
export function pathInTab(tab: string, sitePath: string): string {
  return firstSegment(sitePath) === tab ? `${MAIN_MENU}/${sitePath}` : `${MAIN_MENU}/${tab}/${sitePath}`;
}

export function firstSegment(path: string): string {
  return path.split('/', 1)[0];
}

/** The absolute path of a route. */
export function fullPathOf(route: ActivatedRouteSnapshot | null): string {
  return '/' + (route?.pathFromRoot ?? []).flatMap(({ url }) => url.map(({ path }) => path)).join('/');
}

/** Where a page of an activity belongs: to the activity's first page, and that one to its course. */
export function pathAboveInCourse(path: string): string | undefined {
  const [, tab, activity, courseId, inner] = /^(\/main\/[^/]+)(\/mod_[^/]+\/(\d+)\/\d+)(\/.+)?$/.exec(withoutDepth(path)) ?? [];
  if (!tab) return undefined;
  return inner ? `${tab}${activity}` : `${tab}/course/${courseId}`;
}

/** "../" as often as it takes from the path up to where the parent path ends in it. */
export function pathUpTo(parentPath: string, path: string): string {
  const parent = `/${segments(parentPath).join('/')}/`;
  const position = `${path}/`.lastIndexOf(parent);
  return position < 0 ? '' : '../'.repeat(segments(`${path}/`.slice(position + parent.length)).length);
}

/** Whether a path matches a pattern, in which "**" stands for any number of segments. */
export function matchesPattern(path: string, pattern: string): boolean {
  const escape = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const source = segments(pattern).map((part) => (part === '**' ? '(?:[^/]+/)*' : `${escape(part)}/`)).join('');
  return new RegExp(`^${source}$`).test(segments(path).map((segment) => `${segment}/`).join(''));
}

/** The path without the steps that tell copies of one page apart. */
export function withoutDepth(path: string): string {
  return path.replace(/(\/deep)+(?=\/)/, '');
}

const segments = (path: string): string[] => path.split('/').filter((segment) => segment);
