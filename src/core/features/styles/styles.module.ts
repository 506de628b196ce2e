import { NgModule, provideAppInitializer } from '@angular/core';
import { CoreStyles } from './services/styles';

@NgModule({
  providers: [provideAppInitializer(() => {
    void CoreStyles.initialize(); // not waited for: a site may be slow to send its styles
  })],
})
export class CoreStylesModule {}
