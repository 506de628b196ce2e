/*
 * Sets up a router with the given routes and a root component with an outlet to show them, then
 * removes both traces when the test ends: the component and the changed address.
 */
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter, RouteReuseStrategy, type Routes, withRouterConfig } from '@angular/router';
import { onTestFinished } from 'vitest';
import { IonicRouteStrategy } from '@/core/ionic';
import { CoreSharedModule } from '@/core/shared.module';

@Component({ template: '<ion-app><ion-router-outlet></ion-router-outlet></ion-app>', imports: [CoreSharedModule] })
class TestAppComponent {}

/** Gives the test an app with these pages. Navigation works as in the real app. */
export function usePages(routes: Routes): ComponentFixture<unknown> {
  // Read before any navigation, as the tests of a file share one `location`.
  const address = location.href;
  TestBed.configureTestingModule({
    providers: [
      provideRouter(routes, withRouterConfig({ canceledNavigationResolution: 'computed' })),
      { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    ],
  });
  // Comes after the providers, since the test bed accepts no more configuration once it has
  // created something.
  const app = TestBed.createComponent(TestAppComponent);
  app.autoDetectChanges();
  document.body.append(app.nativeElement as HTMLElement);
  onTestFinished(() => {
    app.destroy();
    history.replaceState(null, '', address);
  });
  return app;
}
