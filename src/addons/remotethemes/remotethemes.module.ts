/*
 * Registers the handler for remote themes when the app starts; inject works there because
 * initializers run in an injection context.
 */
import { inject, NgModule, provideAppInitializer } from '@angular/core';
import { CoreStyles } from '@/core/features/styles/services/styles';
import { AddonRemoteThemesHandlerService } from './services/remotethemes-handler';

@NgModule({
  providers: [provideAppInitializer(() => CoreStyles.registerStyleHandler(inject(AddonRemoteThemesHandlerService)))],
})
export class AddonRemoteThemesModule {}
