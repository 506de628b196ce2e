import { Location } from '@angular/common';
import { inject } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import { isInMainMenu, pathAbove } from '@/core/services/navigator/paths';
import { CoreSites } from '@/core/services/sites';

/**
 * Names in the addresses of pages that act when they open: they begin an attempt, lock a text, enter a chat, call any
 * method of a plugin, or log out.
 */
const ACTING = ['player', 'edit', 'chat', 'content', 'homecontent', 'reconnect', 'sitepolicy'];
/** Parameters with which pages go on to others by themselves. */
const GOING_ON = ['autoPlay', 'redirectPath', 'urlToOpen'];

/**
 * Any page can lead people to an address of the app. Nothing must happen in their name there, so the page above opens in
 * place of one that acts, such as the activity in place of its player. The app's own addresses have a state, also after
 * a reload or when the browser goes back to them. It also tells with which account they were opened.
 */
export function startHarmlessly(): void {
  const location = inject(Location);
  const router = inject(Router);
  const makeHarmless = (): void => {
    if (!location.getState()) replaceAddress(location, router);
  };
  makeHarmless();
  const goBack = (): void => {
    leaveOthersPage(location, CoreSites.getCurrentSite()?.getId());
    makeHarmless();
  };
  // An address from outside can lie before the one with which the app was started. Comes before the router.
  addEventListener('popstate', goBack, { capture: true });
  router.events.subscribe((event) => {
    if (event instanceof NavigationStart && event.navigationTrigger !== 'popstate')
      router.currentNavigation()!.extras.state = { siteId: CoreSites.getCurrentSite()?.getId() };
  });
}

/** Who uses the device after somebody else doesn't get into his pages by going back. */
export function leaveOthersPage(location: Location, siteId?: string): void {
  const state = location.getState() as { siteId?: string } | null;
  const isOthers = !!siteId && !!state?.siteId && state.siteId !== siteId;
  // everybody may go back to the list of accounts
  if (isOthers && isInMainMenu(location.path().split('?', 1)[0])) location.replaceState('/', '', state);
}

function replaceAddress(location: Location, router: Router): void {
  const address = router.parseUrl(location.path());
  // only a place in the open page was chosen, which has no state either
  if (router.serializeUrl(address) === router.url.split('#', 1)[0]) return;

  // with brackets, the same address has its parts in several groups; parameters can also stand between the parts
  const names: string[] = [];
  for (let group = address.root.children['primary']; group; group = group.children['primary'])
    names.push(...group.segments.map(({ path }) => path));
  const { queryParams } = address;
  for (const name of GOING_ON) delete queryParams[name];
  const isActing = names.some((name) => ACTING.includes(name));
  const page = isActing ? [pathAbove(`/${names.join('/')}`) ?? '/'] : ['/', ...names];
  location.replaceState(router.serializeUrl(router.createUrlTree(page, { queryParams })));
}
