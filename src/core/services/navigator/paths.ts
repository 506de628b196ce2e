import type { ActivatedRouteSnapshot } from '@angular/router';

const MAIN_MENU = '/main';

export function isInMainMenu(path: string): boolean {
  return `${path}/`.startsWith(`${MAIN_MENU}/`);
}

/** The page name of the main-menu tab that a path belongs to. */
export function mainMenuTabOf(path: string): string | undefined {
  return path.match(/^\/main\/([^/]+)/)?.[1];
}

/** Adds the path of a page to that of a tab. If the path begins with the name of the tab, that isn't repeated. */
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

/**
 * The page above a page of an activity: the activity's first page, which is "page/root" in wikis, or, for that one, its
 * course. Above a page of the settings, it is their list, and above all other pages of a tab, the tab's first page.
 */
export function pathAbove(path: string): string | undefined {
  const [, tab, activity, courseId, inner] =
    /^(\/main\/[^/]+)(?:(\/mod_[^/]+\/(\d+)\/\d+)(?:\/page\/root)?(\/.+)?|\/.+)$/.exec(withoutDepth(path)) ?? [];
  if (!activity) return /^\/main\/[^/]+\/(settings|preferences)(?=\/)/.exec(path)?.[0] ?? tab;
  return inner ? `${tab}${activity}` : `${tab}/course/${courseId}`;
}

/** "../" as often as needed to get from a path up to the parent path. */
export function pathUpTo(parentPath: string, path: string): string {
  const parent = `/${segments(parentPath).join('/')}/`;
  const position = `${path}/`.lastIndexOf(parent);
  return position < 0 ? '' : '../'.repeat(segments(`${path}/`.slice(position + parent.length)).length);
}

/** Whether a path matches a pattern, in which "**" stands for any number of segments. */
export function matchesPattern(path: string, pattern: string): boolean {
  const escape = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
  const source = segments(pattern)
    .map((part) => (part === '**' ? '(?:[^/]+/)*' : `${escape(part)}/`))
    .join('');
  return new RegExp(`^${source}$`).test(
    segments(path)
      .map((segment) => `${segment}/`)
      .join(''),
  );
}

/** Removes the segments that only distinguish several open copies of the same page. */
export function withoutDepth(path: string): string {
  return path.replace(/(\/deep)+(?=\/)/, '');
}

const segments = (path: string): string[] => path.split('/').filter((segment) => segment);
