/*
 * Puts the whole app together and starts it with `AppComponent`. The device profile, and not
 * Ionic's own detection, decides between the looks of iOS and Android. Translations go through a
 * loader and a compiler of the app, and the cron handler for site info is registered while Angular
 * initializes.
 */
import { provideHttpClient, withInterceptorsFromDi } from '@angular/common/http';
import { NgModule, provideAppInitializer } from '@angular/core';
import { BrowserModule } from '@angular/platform-browser';
import { provideAnimationsAsync } from '@angular/platform-browser/animations/async';
import { RouteReuseStrategy } from '@angular/router';
import { provideTranslateCompiler, provideTranslateLoader, provideTranslateService } from '@ngx-translate/core';
import { AddonsModule } from '@/addons/addons.module';
import { kestroTransitionAnimation } from '@/core/classes/page-transition';
import { CoreModule } from '@/core/core.module';
import { IonicModule, IonicRouteStrategy } from '@/core/ionic';
import { CoreCronDelegate } from '@/core/services/cron-delegate';
import { CustomTranslateCompiler } from '@/core/services/lang/translate-compiler';
import { CoreTranslateLoader } from '@/core/services/lang/translate-loader';
import { CoreSiteInfoCronHandler } from '@/core/services/sites/info-cron-handler';
import { deviceProfile } from '@/device';
import { AppRoutingModule } from './app-routing.module';
import { AppComponent } from './app.component';

/**
 * `withInterceptorsFromDi` lets HTTP interceptors come from providers of the imported modules.
 * With `innerHTMLTemplatesEnabled`, Ionic shows texts of alerts and toasts as HTML, so whoever
 * passes plain text there has to escape it. The route strategy is also provided in
 * app.component.spec.ts, and both should stay alike.
 */
@NgModule({
  imports: [
    BrowserModule,
    IonicModule.forRoot({
      // `?device=` lets the app play another device. The look follows that choice, and not only the user agent.
      platform: { ios: () => deviceProfile() === 'ios', android: () => deviceProfile() === 'android' },
      navAnimation: kestroTransitionAnimation,
      hardwareBackButton: true,
      innerHTMLTemplatesEnabled: true,
    }),
    AppRoutingModule,
    CoreModule,
    AddonsModule,
  ],
  declarations: [AppComponent],
  providers: [
    provideHttpClient(withInterceptorsFromDi()),
    provideAnimationsAsync(),
    provideTranslateService({
      loader: provideTranslateLoader(CoreTranslateLoader),
      compiler: provideTranslateCompiler(CustomTranslateCompiler),
    }),
    provideAppInitializer(() => CoreCronDelegate.register(CoreSiteInfoCronHandler)),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
  ],
  bootstrap: [AppComponent],
})
export class AppModule {}
