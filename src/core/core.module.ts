import { ApplicationInitStatus, NgModule } from '@angular/core';
import { CoreFeaturesModule } from '@/core/features/features.module';
import { CoreApplicationInitStatus } from '@/core/start-up/init-status';
import { START_UP_STEPS } from '@/core/start-up/steps';

@NgModule({
  imports: [CoreFeaturesModule],
  providers: [
    { provide: ApplicationInitStatus, useClass: CoreApplicationInitStatus },
    ...START_UP_STEPS,
  ],
})
export class CoreModule {}
