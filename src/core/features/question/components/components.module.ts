/*
 * Bundles the question components and the plain text pipe for modules that import this one.
 */
import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreQuestionPlainTextPipe } from '../pipes/plain-text';
import { CoreQuestionTextComponent } from './question-text/question-text';
import { CoreQuestionComponent } from './question/question';
import { CoreQuestionTextInputComponent } from './text-input/text-input';

/**
 * Serves as declarations and exports alike, so whatever is added here also becomes usable in the
 * templates of importing modules.
 */
const DECLARATIONS = [
  CoreQuestionComponent,
  CoreQuestionTextComponent,
  CoreQuestionTextInputComponent,
  CoreQuestionPlainTextPipe,
];

@NgModule({ imports: [CoreSharedModule], declarations: DECLARATIONS, exports: DECLARATIONS })
export class CoreQuestionComponentsModule {}
