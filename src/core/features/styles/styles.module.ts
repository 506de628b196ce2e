import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreStyles } from './services/styles';

@NgModule({
  providers: [
    provideAppInitializer(() => {
      // not awaited, as a site may take long to send its styles
      void CoreStyles.initialize();
    }),
  ],
})
export class CoreStylesModule {}
