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
 * When the user has opened the app or logged in with a link, opens the page of that link. The first page of a tab
 * creates this object, and calls `treatLink` as soon as it can be left.
 */
export class CoreMainMenuDeepLinkManager {
  private pending?: CoreDeepLink;

  /** @param link The link; by default, it is read from the parameters of the current page. */
  constructor(link: CoreDeepLink = readDeepLink()) {
    if (link.urlToOpen || link.redirectPath) this.pending = link;
  }

  hasDeepLinkToTreat(): boolean {
    return !!this.pending;
  }

  /** Opens the page of the link. Later calls have no effect. */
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
    // after an error, the link counts as one that the app doesn't know
    const action = await CoreContentLinksHelper.getFirstValidActionFor(url).catch(() => undefined);
    if (action?.sites?.length) void action.action(action.sites[0]);
  }
}

/** Reads the link from the parameters of the current page. */
export function readDeepLink(): CoreDeepLink {
  return {
    urlToOpen: CoreNavigator.getRouteParam('urlToOpen'),
    redirectPath: CoreNavigator.getRouteParam('redirectPath'),
    redirectOptions: CoreNavigator.getRouteParam<CoreNavigationOptions>('redirectOptions'),
  };
}
