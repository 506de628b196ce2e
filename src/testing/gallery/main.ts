// Every element of the shared kit on one page, built as the app is. For people to look at and for one end-to-end test.
import '@angular/compiler';
import { provideHttpClient, HttpClient } from '@angular/common/http';
import { ApplicationInitStatus, inject, NgModule, provideAppInitializer, provideZoneChangeDetection } from '@angular/core';
import { BrowserModule, platformBrowser } from '@angular/platform-browser';
import { provideAnimationsAsync } from '@angular/platform-browser/animations/async';
import { RouteReuseStrategy, RouterModule } from '@angular/router';
import { provideTranslateService, TranslateService, type TranslationObject } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { kestroTransitionAnimation } from '@/core/classes/page-transition';
import { IonicModule, IonicRouteStrategy } from '@/core/ionic';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { deviceProfile } from '@/device';
import { GalleryComponent } from './gallery.component';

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
  ],
  declarations: [GalleryComponent],
  providers: [
    provideHttpClient(),
    provideAnimationsAsync(),
    provideTranslateService(),
    { provide: RouteReuseStrategy, useClass: IonicRouteStrategy },
    provideAppInitializer(async () => {
      const translate = inject(TranslateService);
      translate.setTranslation('en', await firstValueFrom(inject(HttpClient).get<TranslationObject>('/assets/lang/en.json')));
      await firstValueFrom(translate.use('en'));
    }),
    { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus },
  ],
  bootstrap: [GalleryComponent],
})
class GalleryModule {}

platformBrowser().bootstrapModule(GalleryModule, { applicationProviders: [provideZoneChangeDetection()] })
  .catch((error: unknown) => console.error(error));
