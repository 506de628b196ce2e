import { NgModule, provideAppInitializer } from '@angular/core';
import { CorePlatform } from '@/core/services/platform';
import { KestroApp } from '@/core/singletons';
import { translateDevice } from './services/device-texts';
import { CoreNative } from './services/native';

@NgModule({
  providers: [
    provideAppInitializer(() => {
      // In browsers, accounts can be added as well, and their tokens need a safe place.
      if (!CorePlatform.isMobile() && KestroApp.secureStorage)
        CoreNative.registerBrowserMock('secureStorage', KestroApp.secureStorage);
      translateDevice();
    }),
  ],
})
export class CoreNativeModule {}
