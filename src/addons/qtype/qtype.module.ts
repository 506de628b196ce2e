import { NgModule } from '@angular/core';

/** Types of questions cost the start nothing: they come with `CoreQuestionDelegate`, and their components with the first question. */
@NgModule({})
export class AddonQtypeModule {}
