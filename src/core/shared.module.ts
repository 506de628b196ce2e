import { CommonModule } from '@angular/common';
import { NgModule } from '@angular/core';
import { FormsModule, ReactiveFormsModule } from '@angular/forms';
import { TranslateModule } from '@ngx-translate/core';
import { CoreComponentsModule } from '@/core/components/components.module';
import { CoreDirectivesModule } from '@/core/directives/directives.module';
import { IonicModule } from '@/core/ionic';
import { CorePipesModule } from '@/core/pipes/pipes.module';

/** All that a template needs: the framework's and the UI kit's own pieces, and those of this app. */
@NgModule({
  exports: [
    CommonModule,
    CoreComponentsModule,
    CoreDirectivesModule,
    CorePipesModule,
    FormsModule,
    IonicModule,
    ReactiveFormsModule,
    TranslateModule,
  ],
})
export class CoreSharedModule {}
