import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { buildRoutes, ROOT_ROUTES } from '@/core/classes/routes';

/** The root of the route tree. Features add their pages to `ROOT_ROUTES`. */
@NgModule({
  imports: [RouterModule.forRoot([])],
  exports: [RouterModule],
  providers: [buildRoutes(() => ROOT_ROUTES.resolve().children)],
})
export class AppRoutingModule {}
