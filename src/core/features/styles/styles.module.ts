import { NgModule, provideAppInitializer, type Type } from '@angular/core';
import { CoreStyles, CoreStylesService } from './services/styles';

/** The services of this feature that plugins of a site can use. */
export const CORE_STYLES_SERVICES: Type<unknown>[] = [CoreStylesService];

@NgModule({
  providers: [provideAppInitializer(() => {
    void CoreStyles.initialize(); // not waited for: a site may be slow to send its styles
  })],
})
export class CoreStylesModule {}
