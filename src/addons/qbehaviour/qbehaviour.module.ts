import { NgModule } from '@angular/core';
import { CORE_QUESTION_BEHAVIOURS_LOADER } from '@/core/features/question/classes/loaders';

/** The behaviours of questions come with the first question. */
@NgModule({
  providers: [
    {
      provide: CORE_QUESTION_BEHAVIOURS_LOADER,
      useValue: async () => (await import('./behaviours.module')).AddonQbehaviourBehavioursModule,
    },
  ],
})
export class AddonQbehaviourModule {}
