import { NgModule } from '@angular/core';
import { CORE_QUESTION_TYPES_LOADER } from '@/core/features/question/classes/loaders';

/** The types of questions come with the first question. */
@NgModule({
  providers: [
    {
      provide: CORE_QUESTION_TYPES_LOADER,
      useValue: async () => (await import('./types.module')).AddonQtypeTypesModule,
    },
  ],
})
export class AddonQtypeModule {}
