// Shows all shared elements of the app, built in the same way as the app itself. For looking at them, and for an
// end-to-end test.
import '@angular/compiler';
import { HTTP_INTERCEPTORS, HttpClient, provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import {
  ApplicationInitStatus,
  inject,
  NgModule,
  provideAppInitializer,
  provideZoneChangeDetection,
} from '@angular/core';
import { BrowserModule, platformBrowser } from '@angular/platform-browser';
import { provideAnimationsAsync } from '@angular/platform-browser/animations/async';
import { RouteReuseStrategy, RouterModule } from '@angular/router';
import { provideTranslateService, TranslateService, type TranslationObject } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { AddonFilterModule } from '@/addons/filter/filter.module';
import { CORE_SITE_SCHEMAS } from '@/core/classes/database/schema';
import { kestroTransitionAnimation } from '@/core/classes/page-transition';
import { IonicModule, IonicRouteStrategy } from '@/core/ionic';
import { CoreInterceptor } from '@/core/services/ws/interceptor';
import { CoreSharedModule } from '@/core/shared.module';
import { CORE_SCHEMAS } from '@/core/site-schemas';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { deviceProfile } from '@/device';
import { GalleryComponent } from './gallery.component';

/**
 * The catch-all route has no component. It lets the router accept any hash, because the gallery
 * uses the hash to choose its page. Interceptors given as classes are only picked up by HttpClient
 * because of withInterceptorsFromDi. The platform checks ask deviceProfile, so Ionic's ios and
 * android follow that and not its own detection. The last provider replaces Angular's own
 * ApplicationInitStatus.
 */
@NgModule({
  imports: [
    BrowserModule,
    IonicModule.forRoot({
      platform: { ios: () => deviceProfile() === 'ios', android: () => deviceProfile() === 'android' },
      navAnimation: kestroTransitionAnimation,
      hardwareBackButton: true,
      innerHTMLTemplatesEnabled: true,
    }),
    RouterModule.forRoot([{ path: '**', children: [] }], { useHash: true }),
    CoreSharedModule,
    AddonFilterModule,
  ],
  declarations: [GalleryComponent],
  providers: [
    provideHttpClient(withInterceptorsFromDi()),
    { provide: HTTP_INTERCEPTORS, useClass: CoreInterceptor, multi: true },
    { provide: CORE_SITE_SCHEMAS, useValue: CORE_SCHEMAS, multi: true },
    provideAnimationsAsync(),
    provideTranslateService(),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideAppInitializer(async () => {
      // Both inject calls have to run before the first await, since the injection context is gone
      // after it. The one for HttpClient does, because it is evaluated before its request is
      // awaited.
      const translate = inject(TranslateService);
      // No loader is given to provideTranslateService, so the strings are fetched and registered
      // by hand.
      translate.setTranslation(
        'en',
        await firstValueFrom(inject(HttpClient).get<TranslationObject>('/assets/lang/en.json')),
      );
      // Comes after setTranslation, so that the language already has its strings when it becomes
      // the current one.
      await firstValueFrom(translate.use('en'));
    }),
    { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus },
  ],
  bootstrap: [GalleryComponent],
})
class GalleryModule {}

// Starts the module in the browser with change detection driven by zones, which is why plain
// timers in the examples update the view. An error during the start ends up in the console.
platformBrowser()
  .bootstrapModule(GalleryModule, { applicationProviders: [provideZoneChangeDetection()] })
  .catch((error: unknown) => console.error(error));
