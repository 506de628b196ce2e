import { NgModule } from '@angular/core';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreQuestionComponent } from './question/question';

@NgModule({ imports: [CoreSharedModule], declarations: [CoreQuestionComponent], exports: [CoreQuestionComponent] })
export class CoreQuestionComponentsModule {}
