import { Location } from '@angular/common';
import { inject } from '@angular/core';
import { Router } from '@angular/router';

/** The last name in the addresses of pages that begin an attempt. */
const PLAYER = 'player';
/** Parameters with which pages go on to others by themselves. */
const GOING_ON = ['autoPlay', 'redirectPath', 'urlToOpen'];

/**
 * Any page can lead people to an address of the app. Nothing must begin in their name there, so the activity opens in
 * place of its player. The app's own addresses have a state, also after a reload or when the browser goes back to them.
 */
export function startHarmlessly(): void {
  const location = inject(Location);
  if (location.getState()) return;
  const router = inject(Router);
  const address = router.parseUrl(location.path());
  // with brackets, the same address has its parts in several groups
  for (let group = address.root.children['primary']; group; group = group.children['primary']) {
    const player = group.segments.findIndex(({ path }) => path === PLAYER);
    if (player >= 0) group.segments.splice(player);
    for (const part of group.segments) part.parameters = {}; // parameters can also stand between the parts
  }
  for (const name of GOING_ON) delete address.queryParams[name];
  location.replaceState(router.serializeUrl(address));
}
