import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes, ROOT_ROUTES } from '@/core/classes/routes';

/** The root of the route tree. Features add their pages to `ROOT_ROUTES`. */
@NgModule({
  // Who goes back in the browser, and then stays after all, finds the history as it was. By default, the page would take
  // the place of the one before it there.
  imports: [RouterModule.forRoot([], { canceledNavigationResolution: 'computed' })],
  exports: [RouterModule],
  providers: [buildRoutes(() => ROOT_ROUTES.resolve().children)],
})
export class AppRoutingModule {}
