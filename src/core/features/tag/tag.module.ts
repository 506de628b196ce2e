import { inject, NgModule, provideAppInitializer } from '@angular/core';
import { CoreTagAreaDelegateService } from './services/tag-area-delegate';

@NgModule({
  providers: [provideAppInitializer(() => void inject(CoreTagAreaDelegateService))], // it has to hear of the first login
})
export class CoreTagModule {}
