import { NgModule } from '@angular/core';

/** Behaviours of questions cost the start nothing: they come with `CoreQuestionBehaviourDelegate`. */
@NgModule({})
export class AddonQbehaviourModule {}
