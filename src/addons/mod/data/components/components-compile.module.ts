import { NgModule } from '@angular/core';
import { CoreCommentsComponentsModule } from '@/core/features/comments/components/components.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModDataActionComponent } from './action/action';
import { AddonModDataActionsMenuComponent } from './actionsmenu/actionsmenu';
import { AddonModDataAuthorNameComponent } from './author-name/author-name';
import { AddonModDataFieldPluginComponent } from './field-plugin/field-plugin';
import { AddonModDataTemplateComponent } from './template/template';

/** The components that can be used in templates of databases, and in templates of site plugins. */
@NgModule({
  imports: [CoreSharedModule, CoreCommentsComponentsModule, CoreTagComponentsModule],
  declarations: [
    AddonModDataActionComponent,
    AddonModDataActionsMenuComponent,
    AddonModDataAuthorNameComponent,
    AddonModDataFieldPluginComponent,
    AddonModDataTemplateComponent,
  ],
  exports: [AddonModDataActionComponent, AddonModDataFieldPluginComponent, AddonModDataTemplateComponent],
})
export class AddonModDataComponentsCompileModule {}
