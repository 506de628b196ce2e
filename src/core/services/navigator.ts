import { inject, Injectable, type Type } from '@angular/core';
import {
  type ActivatedRoute, type ActivatedRouteSnapshot, NavigationCancel, NavigationCancellationCode, type Params, Router,
} from '@angular/router';
import { distinctUntilChanged, filter, map, merge, type Observable, Subject } from 'rxjs';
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
  firstSegment, fullPathOf, isInMainMenu, mainMenuTabOf, matchesPattern, pathAboveInCourse, pathInTab, pathUpTo, withoutDepth,
} from './navigator/paths';
import type {
  CoreNavigationOptions, CoreNavigationParams, CoreRouteFilter, CoreRouteParamOptions, CoreSiteNavigationOptions,
} from './navigator/types';

export type * from './navigator/types';

/** The way from page to page, and to the parameters that a page was opened with. */
@Injectable({ providedIn: 'root' })
export class CoreNavigatorService {
  private readonly router = inject(Router);
  private readonly pages = inject(NavController);
  private readonly params = new NavigationParamsStore();
  private readonly depths = new Map<string, number>();
  /** Tells when somebody goes where the user is already. */
  private readonly repetitions = new Subject<void>();

  /**
   * Opens a page.
   *
   * @param path Absolute, or relative to the current page.
   * @returns Whether the page is open: false when the current one refused to be left, or the line broke before the page
   * had come.
   */
  async navigate(path: string, options: CoreNavigationOptions = {}): Promise<boolean> {
    const { params, reset, replace, animated, animationDirection } = options;
    const target = this.router.createUrlTree([path], { relativeTo: this.getCurrentRoute(), queryParams: this.params.toQuery(params) });
    const url = this.router.serializeUrl(target);
    const goesUp = this.getCurrentPath().startsWith(`${withoutQuery(url)}/`);
    // "back" would close all other pages when the one above was never opened;
    // going forward to an open page closes those on top of it
    const direction = reset ? 'root' : 'forward';
    const animation = animationDirection ?? (goesUp && !reset && !replace ? 'back' : undefined);

    const setDirection = (): void => this.pages.setDirection(direction, animated ?? (reset || undefined), animation);

    const navigated = await Zone.run(async () => {
      const navigation = this.router.navigateByUrl(target, { replaceUrl: replace });
      setDirection(); // not before: the kit forgets the direction when this cancels a navigation that was under way
      const events = this.router.events.subscribe((event) => { // and when a guard leads elsewhere
        if (reset && event instanceof NavigationCancel && event.code === NavigationCancellationCode.Redirect) setDirection();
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
    this.repetitions.next(); // this counts as no navigation
    return true;
  }

  /** Opens a page of a site, of another one than the current after changing to it. */
  async navigateToSitePath(path: string, { siteId, ...options }: CoreSiteNavigationOptions = {}): Promise<boolean> {
    const { preferCurrentTab = true, nextNavigation, ...navigation } = options;
    const sitePath = path.replace(/^\/+/, '');
    const redirect: CoreRedirectPayload = { redirectPath: sitePath, redirectOptions: options };
    const changed = !!siteId && !CoreSites.isCurrentSite(siteId);
    if (changed && !await this.changeSite(siteId, redirect)) return false;

    if (!changed && this.isAskingForPassword()) { // that comes first
      CoreEvents.trigger(CoreEvents.SESSION_EXPIRED, redirect, CoreSites.getCurrentSiteId());
      return false;
    }

    const tab = changed ? undefined : await this.findTab(sitePath, preferCurrentTab);
    // the main menu goes there once its first tab is open, so that there is something to go back to
    if (!tab) return this.openMainMenu({ params: { ...redirect } });

    const arrived = await this.navigate(pathInTab(tab, sitePath), navigation);
    if (!arrived || !nextNavigation) return arrived;
    const { path: nextPath, options: nextOptions, isSitePath } = nextNavigation;
    return isSitePath ? this.navigateToSitePath(nextPath, nextOptions) : this.navigate(nextPath, nextOptions);
  }

  /** Opens the main menu of a site. It goes on to the redirect among the parameters. */
  async navigateToSiteHome({ siteId, params, animated, animationDirection }: CoreSiteNavigationOptions = {}): Promise<boolean> {
    if (siteId && !CoreSites.isCurrentSite(siteId) && !await this.changeSite(siteId, params ?? {})) return false;
    return this.openMainMenu({ params, animated, animationDirection });
  }

  /**
   * Leaves the current site, if there is one, on the way to another one.
   *
   * @returns False when that is not possible, or the app reloads and goes on by itself.
   */
  async leaveSite(nextSiteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    if (!CoreSites.isLoggedIn()) return true;
    // its pages go first: one of them may refuse, and none may be found again by the next site
    return await this.navigate(SITES_PATH, { reset: true, animated: false }) && !await CoreSites.logoutForRedirect(nextSiteId, redirect);
  }

  /** Opens the page that asks for user name and password. */
  async navigateToLoginCredentials(params?: CoreNavigationParams): Promise<boolean> {
    // one that is open may be for another site, which would get the password
    await this.navigate(SITES_PATH, { reset: true, animated: false });
    return this.navigate('/login/credentials', { params });
  }

  /**
   * Goes back one page. A page that was opened by its address alone has none before it: then the one above it is meant,
   * or the root of its tab.
   */
  async back(): Promise<void> {
    const tab = this.getCurrentMainMenuTab();
    const above = this.getPathAbove();
    if (await this.pages.pop() || !tab) return;
    // without "reset", the next step back would lead here again
    await this.navigate(above ?? `/main/${tab}`, { reset: true, animationDirection: 'back' });
  }

  /** What a page of an activity belongs to: the activity, or its course. Nothing for other pages. */
  getPathAbove({ snapshot }: ActivatedRoute = this.getCurrentRoute()): string | undefined {
    const path = pathAboveInCourse(fullPathOf(snapshot));
    if (!path) return undefined;
    // on a tablet, the activity is there already when the page stands beside its list
    const isShown = snapshot.pathFromRoot.some((route) => route.component && withoutDepth(fullPathOf(route)) === path);
    const above = isShown ? pathAboveInCourse(path) : path;
    const isSiteHome = above?.endsWith(`/course/${CoreSites.getCurrentSiteHomeId()}`); // which has a page of its own
    return isSiteHome ? '/main/home/site' : above;
  }

  /** A parameter of the current page, or nothing. Of several with one name, the one closest to the page counts. */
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
   * The parameters of a page, now and each time that it is opened with others. An open page is found again by its path
   * alone, so a page that shows something else with other parameters has to follow them. Those of an item beside a list
   * are not the list's. The same ones come again when a link leads to where the user is already: he may have gone on
   * inside the page.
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
      map(() => route.snapshot.queryParams),
    );
    return merge(changes, repetitions);
  }

  /**
   * The route of the current page. With a filter, the page on the screen that fits, be it one around the current page;
   * null without one.
   */
  getCurrentRoute(filter?: undefined): ActivatedRoute;
  getCurrentRoute(filter: CoreRouteFilter): ActivatedRoute | null;
  getCurrentRoute(filter?: CoreRouteFilter): ActivatedRoute | null {
    const routes = [this.router.routerState.root];
    // a page that is being created finds itself last: the routes inside it are not ready yet
    for (let route = routes[0].firstChild; route?.snapshot; route = route.firstChild) routes.push(route);
    return (filter ? routes.find((route) => fits(route, filter)) : routes.at(-1)) ?? null;
  }

  /** The path of the current page, without its parameters. */
  getCurrentPath(): string {
    return withoutQuery(this.router.url);
  }

  /** The path of the page that the app is on its way to; that of the current page while nothing moves. */
  getDestination(): string {
    const next = this.router.currentNavigation()?.extractedUrl;
    return withoutQuery(next ? this.router.serializeUrl(next) : this.router.url);
  }

  isCurrent(path: string): boolean {
    return this.getCurrentPath() === path;
  }

  /** Whether the current path matches and the screen is that of a tablet. "**" stands for any number of segments. */
  isCurrentPathInTablet(pattern: string): boolean {
    return CoreScreen.isTablet && matchesPattern(this.getCurrentPath(), pattern);
  }

  /** What leads from the current path up to a parent of it; a path below that one can follow. */
  getRelativePathToParent(parentPath: string): string {
    return pathUpTo(parentPath, this.getCurrentPath());
  }

  getRouteFullPath(route: ActivatedRouteSnapshot | null): string {
    return fullPathOf(route);
  }

  /** The page name of the selected tab of the main menu; nothing outside of it. */
  getCurrentMainMenuTab(): string | undefined {
    return this.getMainMenuTabFromPath(this.getCurrentPath());
  }

  getMainMenuTabFromPath(path: string): string | undefined {
    return mainMenuTabOf(path);
  }

  /** Whether the current page can refuse to be left, for example while it holds changes that are not saved. */
  currentRouteCanBlockLeave(): boolean {
    return this.getCurrentRoute().pathFromRoot.some(({ routeConfig }) => !!routeConfig?.canDeactivate?.length);
  }

  /** Counts one more open page of this path. */
  increaseRouteDepth(path: string): void {
    this.depths.set(withoutDepth(path), this.getRouteDepth(path) + 1);
  }

  decreaseRouteDepth(path: string): void {
    this.depths.set(withoutDepth(path), Math.max(0, this.getRouteDepth(path) - 1));
  }

  /** How many pages of this path are open. */
  getRouteDepth(path: string): number {
    return this.depths.get(withoutDepth(path)) ?? 0;
  }

  /** Also while that page is still on its way. */
  private isAskingForPassword(): boolean {
    return this.getDestination() === RECONNECT_PATH;
  }

  private openMainMenu(options: CoreNavigationOptions): Promise<boolean> {
    return this.navigate('/main', { ...options, reset: true });
  }

  /** The tab of the main menu that a path of the site opens in; none while the main menu is not open. */
  private async findTab(sitePath: string, preferCurrentTab: boolean): Promise<string | undefined> {
    const current = this.getCurrentMainMenuTab();
    if ((preferCurrentTab && current) || !isInMainMenu(this.getCurrentPath())) return current;
    const named = firstSegment(sitePath);
    return await CoreMainMenu.isMainMenuTab(named) ? named : current;
  }

  /** Makes a stored site the current one. False when that is not possible, or the app reloads and goes on by itself. */
  private async changeSite(siteId: string, redirect: CoreRedirectPayload): Promise<boolean> {
    return await this.leaveSite(siteId, redirect) && CoreSites.loadSite(siteId, redirect);
  }
}

export const CoreNavigator = makeSingletonProxy(CoreNavigatorService);

/** Whether a page could not come without a line. Each browser has words of its own for that. */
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
