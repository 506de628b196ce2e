import { Location } from '@angular/common';
import { type DestroyRef, inject, Injectable, type Type } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type ActivatedRoute,
  type ActivatedRouteSnapshot,
  NavigationCancel,
  NavigationCancellationCode,
  NavigationStart,
  type Params,
  Router,
} from '@angular/router';
import {
  asapScheduler,
  distinctUntilChanged,
  filter,
  map,
  merge,
  type Observable,
  observeOn,
  Subject,
  take,
  withLatestFrom,
} from 'rxjs';
import { CoreError } from '@/core/classes/errors/error';
import { CoreMainMenu } from '@/core/features/mainmenu/services/mainmenu';
import { NavController } from '@/core/ionic';
import type { CoreRedirectPayload } from '@/core/services/app';
import { CoreDomUtils } from '@/core/services/dom-utils';
import { CoreScreen } from '@/core/services/screen';
import { CoreSites } from '@/core/services/sites';
import { CoreUtils } from '@/core/services/utils';
import { makeSingletonProxy, Zone } from '@/core/singletons';
import { CoreEvents } from '@/core/singletons/events';
import { RECONNECT_PATH, SITES_PATH } from './navigator/own-pages';
import { NavigationParamsStore } from './navigator/params';
import {
  firstSegment,
  fullPathOf,
  isInMainMenu,
  mainMenuTabOf,
  matchesPattern,
  pathAbove,
  pathInTab,
  pathUpTo,
  withoutDepth,
} from './navigator/paths';
import type {
  CoreNavigationOptions,
  CoreNavigationParams,
  CoreRouteFilter,
  CoreRouteParamOptions,
  CoreSiteNavigationOptions,
} from './navigator/types';

export type * from './navigator/types';

/** Opens pages, and reads the parameters with which they were opened. */
@Injectable({ providedIn: 'root' })
export class CoreNavigatorService {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  private readonly pages = inject(NavController);
  private readonly params = new NavigationParamsStore();
  private readonly depths = new Map<string, number>();
  /** Emits when the page to open is the current one already. */
  private readonly repetitions = new Subject<void>();

  /**
   * Opens a page.
   *
   * @param path An absolute path, or one that is relative to the current page.
   * @returns Whether the page is open. False when the current page refused to be left, or when the page could not be
   * loaded.
   */
  async navigate(path: string, options: CoreNavigationOptions = {}): Promise<boolean> {
    const { params, reset, replace, animated, animationDirection, keepsDialogs } = options;
    const target = this.router.createUrlTree([path], {
      relativeTo: this.getCurrentRoute(),
      queryParams: this.params.toQuery(params),
    });
    const url = this.router.serializeUrl(target);
    const goesUp = this.getCurrentPath().startsWith(`${withoutQuery(url)}/`);
    // With the direction "back", all other pages would be closed if the page above was never opened. With "forward",
    // opening a page that exists already closes the pages above it.
    const direction = reset ? 'root' : 'forward';
    const animation = animationDirection ?? (goesUp && !reset && !replace ? 'back' : undefined);

    const setDirection = (): void => this.pages.setDirection(direction, animated ?? (reset || undefined), animation);

    const navigated = await Zone.run(async () => {
      const navigation = this.router.navigateByUrl(target, { replaceUrl: replace, info: { keepsDialogs } });
      // Set when the navigation begins, and not before: when it cancels another navigation, Ionic 9.0.5 forgets the
      // direction.
      setDirection();
      const events = this.router.events.subscribe((event) => {
        // also set again when a guard leads to another page
        if (reset && event instanceof NavigationCancel && event.code === NavigationCancellationCode.Redirect)
          setDirection();
      });
      try {
        return await navigation;
      } catch (error) {
        if (!isScriptMissing(error)) throw error;
        void CoreDomUtils.showErrorModal('core.networkerrormsg', true);
        return false;
      } finally {
        events.unsubscribe();
      }
    });
    if (navigated || this.router.url !== url) return navigated;
    // Angular doesn't count this as a navigation
    this.repetitions.next();
    return true;
  }

  /** Opens a page of a site. If it isn't the current site, changes the site first. */
  async navigateToSitePath(path: string, { siteId, ...options }: CoreSiteNavigationOptions = {}): Promise<boolean> {
    const { preferCurrentTab = true, nextNavigation, ...navigation } = options;
    const sitePath = path.replace(/^\/+/, '');
    const redirect: CoreRedirectPayload = { redirectPath: sitePath, redirectOptions: options };
    const changed = !!siteId && !CoreSites.isCurrentSite(siteId);
    if (changed && !(await this.changeSite(siteId, redirect))) return false;

    if (!changed && this.isAskingForPassword()) {
      // the user has to log in first
      CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, redirect, CoreSites.getCurrentSiteId());
      return false;
    }

    const tab = changed ? undefined : await this.findTab(sitePath, preferCurrentTab);
    // The main menu opens the page after its first tab, so that the user can go back to that.
    if (!tab) return this.openMainMenu({ params: { ...redirect } });

    const arrived = await this.navigate(pathInTab(tab, sitePath), navigation);
    if (!arrived || !nextNavigation) return arrived;
    const { path: nextPath, options: nextOptions, isSitePath } = nextNavigation;
    return isSitePath ? this.navigateToSitePath(nextPath, nextOptions) : this.navigate(nextPath, nextOptions);
  }

  /** Opens the main menu of a site. If the parameters have a redirect, the menu opens that page. */
  async navigateToSiteHome({
    siteId,
    params,
    animated,
    animationDirection,
  }: CoreSiteNavigationOptions = {}): Promise<boolean> {
    if (siteId && !CoreSites.isCurrentSite(siteId) && !(await this.changeSite(siteId, params ?? {}))) return false;
    return this.openMainMenu({ params, animated, animationDirection });
  }

  /**
   * Leaves the current site, if there is one, before another one opens.
   *
   * @returns False when that isn't possible, or when the app is reloaded and opens the next site by itself.
   */
  async leaveSite(nextSiteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    if (!CoreSites.isLoggedIn()) return true;
    // All pages of the site are closed first. One of them may refuse to be left, and the next site must not find any of
    // them.
    return (
      (await this.navigate(SITES_PATH, { reset: true, animated: false })) &&
      !(await CoreSites.logoutForRedirect(nextSiteId, redirect))
    );
  }

  /** Opens the page that asks for user name and password. */
  async navigateToLoginCredentials(params?: CoreNavigationParams): Promise<boolean> {
    // If the page is open already, it may be for another site, which would get the password.
    await this.navigate(SITES_PATH, { reset: true, animated: false });
    return this.navigate('/login/credentials', { params });
  }

  /**
   * Goes back one page. If the current page was opened by its address, there is no earlier page. Then this opens the
   * page above it, or the first page of the tab.
   */
  async back(): Promise<void> {
    const tab = this.getCurrentMainMenuTab();
    const above = this.getPathAbove();
    const isForm = this.currentRouteCanBlockLeave();
    // The next page takes the place of a form, or the browser's way back would open what was handed in. With
    // "replaceUrl", Ionic 9.0.5 would also forget the latest page, of whatever tab.
    const starts = this.router.events.pipe(
      filter((event) => isForm && event instanceof NavigationStart),
      take(1),
    );
    const start = starts.subscribe(() => (this.router.currentNavigation()!.extras.skipLocationChange = true));
    try {
      if ((await this.pages.pop()) || !tab) return;
      // without "reset", going back from there would lead to this page again
      await this.navigate(above ?? `/main/${tab}`, { reset: true, animationDirection: 'back' });
    } finally {
      start.unsubscribe();
      if (isForm) this.location.replaceState(this.router.url, '', this.location.getState());
    }
  }

  /**
   * Goes back from a page that has nothing to show or to do any more. To be used after anything that takes time: the
   * user may be on another page by then, or on the way to one, and a step back would close that. Then this waits until
   * he comes to the page again.
   *
   * @param page Of the page. Nothing happens once that is closed.
   * @param goBack For pages that may stand beside their list, where going back is another thing.
   */
  async backFrom(
    { snapshot }: ActivatedRoute,
    page: DestroyRef,
    goBack = (): Promise<unknown> => this.back(),
  ): Promise<void> {
    if (page.destroyed) return;
    const path = fullPathOf(snapshot);
    const isShown = (): boolean =>
      !this.router.currentNavigation() &&
      lastRoute(this.router.routerState.snapshot.root).pathFromRoot.some(
        (route) => route.component && fullPathOf(route) === path,
      );
    if (isShown()) return void (await goBack());
    this.router.events
      .pipe(
        observeOn(asapScheduler), // the event comes before its navigation counts as ended
        takeUntilDestroyed(page),
        filter(isShown),
        take(1),
      )
      .subscribe(() => void goBack());
  }

  /**
   * For a page of an activity, the path of the activity or of its course. For all other pages of a tab, that of the tab.
   * Undefined for its first page, and outside of the main menu.
   */
  getPathAbove({ snapshot }: ActivatedRoute = this.getCurrentRoute()): string | undefined {
    const path = pathAbove(fullPathOf(snapshot));
    if (!path || snapshot.data['mainMenuTabRoot'] === mainMenuTabOf(path)) return undefined;
    // On a tablet, the activity is already visible when the page is beside its list.
    const isShown = snapshot.pathFromRoot.some((route) => route.component && withoutDepth(fullPathOf(route)) === path);
    const above = isShown ? pathAbove(path) : path;
    // the site home is a course with a page of its own
    const isSiteHome = above?.endsWith(`/course/${CoreSites.getCurrentSiteHomeId()}`);
    return isSiteHome ? '/main/home/site' : above;
  }

  /**
   * A parameter of the current page. If the pages around it have one with the same name, that of the innermost page is
   * answered.
   */
  getRouteParam<T = string>(name: string, { params, route }: CoreRouteParamOptions = {}): T | undefined {
    if (params) return this.params.toValue(name, params[name]) as T | undefined;
    const snapshot = route ? route.snapshot : lastRoute(this.router.routerState.snapshot.root);
    const owner = [...snapshot.pathFromRoot].reverse().find((ancestor) => name in ancestor.params);
    return (owner ? owner.params[name] : this.params.toValue(name, snapshot.queryParams[name])) as T | undefined;
  }

  /** The parameter as a number; nothing when it is none. */
  getRouteNumberParam(name: string, options?: CoreRouteParamOptions): number | undefined {
    const value = this.getRouteParam<string | number>(name, options);
    return value === undefined || value === '' || isNaN(Number(value)) ? undefined : Number(value);
  }

  getRouteBooleanParam(name: string, options?: CoreRouteParamOptions): boolean | undefined {
    const value = this.getRouteParam<unknown>(name, options);
    return value === undefined ? undefined : CoreUtils.isTrueOrOne(value);
  }

  /** Like `getRouteParam`; throws when the parameter is missing. */
  getRequiredRouteParam<T = string>(name: string, options?: CoreRouteParamOptions): T {
    return required(name, this.getRouteParam<T>(name, options));
  }

  /** Like `getRouteNumberParam`; throws when the parameter is missing or no number. */
  getRequiredRouteNumberParam(name: string, options?: CoreRouteParamOptions): number {
    return required(name, this.getRouteNumberParam(name, options));
  }

  /**
   * Emits the parameters of a page, and again each time that it is opened with others. An open page is found by its
   * path only. So a page whose content depends on its parameters has to follow them. The parameters of an item beside a
   * list are not those of the list. The same parameters are emitted again when a link leads to the current page, as the
   * user may have gone on inside it.
   */
  watchParams(route: ActivatedRoute): Observable<Params> {
    const pageComponent = route.component as Type<unknown>;
    const isListOfItem = (): boolean => !!this.getCurrentRoute({ pageComponent })?.firstChild;
    const changes = route.queryParams.pipe(
      filter((_, index) => !index || !isListOfItem()),
      distinctUntilChanged((a, b) => JSON.stringify(a) === JSON.stringify(b)),
    );
    const repetitions = this.repetitions.pipe(
      filter(() => this.isCurrent(this.getRouteFullPath(route.snapshot))),
      // the snapshot that a page gets keeps the parameters with which the page was opened first
      withLatestFrom(route.queryParams),
      map(([, params]) => params),
    );
    return merge(changes, repetitions);
  }

  /**
   * The route of the current page. With a filter, the route of the visible page that matches it, which may be a page
   * around the current one. Null if there is none.
   */
  getCurrentRoute(filter?: undefined): ActivatedRoute;
  getCurrentRoute(filter: CoreRouteFilter): ActivatedRoute | null;
  getCurrentRoute(filter?: CoreRouteFilter): ActivatedRoute | null {
    const routes = [this.router.routerState.root];
    // While a page is being created, it is the last route, as the routes inside it aren't ready yet.
    for (let route = routes[0].firstChild; route?.snapshot; route = route.firstChild) routes.push(route);
    return (filter ? routes.find((route) => fits(route, filter)) : routes.at(-1)) ?? null;
  }

  /** The path of the current page, without its parameters. */
  getCurrentPath(): string {
    return withoutQuery(this.router.url);
  }

  /** The path of the page that is being opened. When none is, that of the current page. */
  getDestination(): string {
    const next = this.router.currentNavigation()?.extractedUrl;
    return withoutQuery(next ? this.router.serializeUrl(next) : this.router.url);
  }

  isCurrent(path: string): boolean {
    return this.getCurrentPath() === path;
  }

  /** Whether the screen is that of a tablet, and the current path matches. "**" stands for any number of segments. */
  isCurrentPathInTablet(pattern: string): boolean {
    return CoreScreen.isTablet && matchesPattern(this.getCurrentPath(), pattern);
  }

  /** The relative path from the current page up to a parent path. The path of another page can be added to it. */
  getRelativePathToParent(parentPath: string): string {
    return pathUpTo(parentPath, this.getCurrentPath());
  }

  getRouteFullPath(route: ActivatedRouteSnapshot | null): string {
    return fullPathOf(route);
  }

  /** The page name of the selected tab in the main menu. Undefined outside of the main menu. */
  getCurrentMainMenuTab(): string | undefined {
    return this.getMainMenuTabFromPath(this.getCurrentPath());
  }

  getMainMenuTabFromPath(path: string): string | undefined {
    return mainMenuTabOf(path);
  }

  /** Whether the current page can refuse to be left, for example because of changes that are not saved. */
  currentRouteCanBlockLeave(): boolean {
    return this.getCurrentRoute().pathFromRoot.some(({ routeConfig }) => !!routeConfig?.canDeactivate?.length);
  }

  /** To be called when another page with this path opens. */
  increaseRouteDepth(path: string): void {
    this.depths.set(withoutDepth(path), this.getRouteDepth(path) + 1);
  }

  decreaseRouteDepth(path: string): void {
    this.depths.set(withoutDepth(path), Math.max(0, this.getRouteDepth(path) - 1));
  }

  /** The number of open pages with this path. */
  getRouteDepth(path: string): number {
    return this.depths.get(withoutDepth(path)) ?? 0;
  }

  /** Whether the page for logging in again is open or is being opened. */
  isAskingForPassword(): boolean {
    return this.getDestination() === RECONNECT_PATH;
  }

  private openMainMenu(options: CoreNavigationOptions): Promise<boolean> {
    return this.navigate('/main', { ...options, reset: true });
  }

  /** The tab of the main menu in which a path opens. Undefined when the main menu isn't open. */
  private async findTab(sitePath: string, preferCurrentTab: boolean): Promise<string | undefined> {
    const current = this.getCurrentMainMenuTab();
    if ((preferCurrentTab && current) || !isInMainMenu(this.getCurrentPath())) return current;
    const named = firstSegment(sitePath);
    return (await CoreMainMenu.isMainMenuTab(named)) ? named : current;
  }

  /**
   * Changes to another account. Answers false when that isn't possible, or when the app is reloaded and goes on by
   * itself.
   */
  private async changeSite(siteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    return (await this.leaveSite(siteId, redirect)) && CoreSites.loadSite(siteId, redirect);
  }
}

export const CoreNavigator = makeSingletonProxy(CoreNavigatorService);

/** Whether a page could not be loaded because there is no connection. Each browser has another message for that. */
function isScriptMissing(error: unknown): boolean {
  return error instanceof TypeError && /import.*module|module.*import/i.test(error.message);
}

function withoutQuery(url: string): string {
  return url.split(/[?#]/, 1)[0];
}

function lastRoute(route: ActivatedRouteSnapshot): ActivatedRouteSnapshot {
  return route.firstChild ? lastRoute(route.firstChild) : route;
}

function fits({ component, snapshot }: ActivatedRoute, { pageComponent, routeData = {} }: CoreRouteFilter): boolean {
  if (pageComponent && component !== pageComponent) return false;
  return Object.entries(routeData).every(([name, value]) => snapshot.data[name] === value);
}

function required<T>(name: string, value: T | undefined): T {
  if (value === undefined) throw new CoreError(`The page was opened without "${name}".`);
  return value;
}
