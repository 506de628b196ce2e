import { CoreContentLinksHelper } from '@/core/features/contentlinks/services/contentlinks-helper';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreCourseHelper } from '@/core/features/course/services/course-helper';
import { type CoreNavigationOptions, CoreNavigator } from '@/core/services/navigator';

export interface CoreDeepLink {
  urlToOpen?: string;
  redirectPath?: string;
  redirectOptions?: CoreNavigationOptions;
}

/**
 * Takes the user to where he was going when he opened the app or logged in. To be created by the first page of a tab, which says when it is
 * ready to be left.
 */
export class CoreMainMenuDeepLinkManager {
  private pending?: CoreDeepLink;

  /** @param link Where he was going. By default, the page that is open knows it. */
  constructor(link: CoreDeepLink = readDeepLink()) {
    if (link.urlToOpen || link.redirectPath) this.pending = link;
  }

  hasDeepLinkToTreat(): boolean {
    return !!this.pending;
  }

  /** Goes there, once. */
  treatLink(): void {
    const { urlToOpen, redirectPath, redirectOptions } = this.pending ?? {};
    this.pending = undefined;
    if (redirectPath) this.treatPath(redirectPath, redirectOptions);
    else if (urlToOpen) void this.treatUrlToOpen(urlToOpen);
  }

  private treatPath(path: string, options: CoreNavigationOptions = {}): void {
    const { params = {} } = options;
    const courseId = path.match(/^course\/(\d+)\/?$/)?.[1];
    if (!courseId) {
      void CoreNavigator.navigateToSitePath(path, { ...options, preferCurrentTab: false });
    } else if (params['course']) {
      void CoreCourse.openCourse(params['course'] as { id: number }, options);
    } else {
      void CoreCourseHelper.getAndOpenCourse(Number(courseId), params);
    }
  }

  private async treatUrlToOpen(url: string): Promise<void> {
    const action = await CoreContentLinksHelper.getFirstValidActionFor(url).catch(() => undefined); // as if nobody knew the link
    if (action?.sites?.length) void action.action(action.sites[0]);
  }
}

/** Where the page that is open was told to go on. */
export function readDeepLink(): CoreDeepLink {
  return {
    urlToOpen: CoreNavigator.getRouteParam('urlToOpen'),
    redirectPath: CoreNavigator.getRouteParam('redirectPath'),
    redirectOptions: CoreNavigator.getRouteParam<CoreNavigationOptions>('redirectOptions'),
  };
}
