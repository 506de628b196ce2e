/*
 * Bundles the components of course pages into one Angular module, which other modules import to
 * use their elements in templates. The declarations and the exports share one list, so whatever is
 * declared here is also available to importers. The shared, block and reminder modules serve the
 * templates of these components and aren't exported again, so an importer that needs them has to
 * import them itself. Two of the classes are also exported as plain symbols, for code that refers
 * to the class and not to its element.
 */
import { NgModule } from '@angular/core';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreRemindersComponentsModule } from '@/core/features/reminders/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreCourseCourseIndexComponent } from './course-index/course-index';
import { CoreCourseCourseIndexTourComponent } from './course-index-tour/course-index-tour';
import { CoreCourseFormatComponent } from './course-format/course-format';
import { CoreCourseModuleComponent } from './module/module';
import { CoreCourseModuleCompletionComponent } from './module-completion/module-completion';
import { CoreCourseModuleCompletionDetailsComponent } from './module-completion-details/module-completion-details';
import { CoreCourseModuleCompletionLegacyComponent } from './module-completion-legacy/module-completion-legacy';
import { CoreCourseModuleDescriptionComponent } from './module-description/module-description';
import { CoreCourseModuleInfoComponent } from './module-info/module-info';
import { CoreCourseModuleManualCompletionComponent } from './module-manual-completion/module-manual-completion';
import { CoreCourseModuleNavigationComponent } from './module-navigation/module-navigation';
import { CoreCourseModuleSummaryComponent } from './module-summary/module-summary';
import { CoreCourseTagAreaComponent } from './tag-area/tag-area';
import { CoreCourseUnsupportedModuleComponent } from './unsupported-module/unsupported-module';

export { CoreCourseTagAreaComponent } from './tag-area/tag-area';
export { CoreCourseUnsupportedModuleComponent } from './unsupported-module/unsupported-module';

/**
 * A component has to be in this list for the templates of the others to know its element. It may
 * not be declared in a second module as well, since Angular allows one declaring module for each
 * component that isn't standalone.
 */
const COMPONENTS = [
  CoreCourseCourseIndexComponent,
  CoreCourseCourseIndexTourComponent,
  CoreCourseFormatComponent,
  CoreCourseModuleComponent,
  CoreCourseModuleCompletionComponent,
  CoreCourseModuleCompletionDetailsComponent,
  CoreCourseModuleCompletionLegacyComponent,
  CoreCourseModuleDescriptionComponent,
  CoreCourseModuleInfoComponent,
  CoreCourseModuleManualCompletionComponent,
  CoreCourseModuleNavigationComponent,
  CoreCourseModuleSummaryComponent,
  CoreCourseTagAreaComponent,
  CoreCourseUnsupportedModuleComponent,
];

/** The components of the pages of courses and activities. */
@NgModule({
  imports: [CoreSharedModule, CoreBlockComponentsModule, CoreRemindersComponentsModule],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class CoreCourseComponentsModule {}
