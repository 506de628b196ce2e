/*
 * Gathers the components that show what plugins bring, such as blocks, activities, questions and
 * course formats, into one Angular module and exports their classes by name. A single list serves
 * as both the declarations and the exports of the module. The imported modules provide the
 * elements, pipes and directives that the templates of these components may use. Code that takes a
 * class from here to create it dynamically thus also has the module loaded.
 */
import { NgModule } from '@angular/core';
import { CoreCompileHtmlComponentModule } from '@/core/features/compile/components/compile-html/compile-html.module';
import { CoreCourseComponentsModule } from '@/core/features/course/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreSitePluginsAssignFeedbackComponent } from './assign-feedback/assign-feedback';
import { CoreSitePluginsAssignSubmissionComponent } from './assign-submission/assign-submission';
import { CoreSitePluginsBlockComponent } from './block/block';
import { CoreSitePluginsCourseFormatComponent } from './course-format/course-format';
import { CoreSitePluginsModuleIndexComponent } from './module-index/module-index';
import { CoreSitePluginsOnlyTitleBlockComponent } from './only-title-block/only-title-block';
import { CoreSitePluginsPluginContentComponent } from './plugin-content/plugin-content';
import { CoreSitePluginsQuestionBehaviourComponent } from './question-behaviour/question-behaviour';
import { CoreSitePluginsQuestionComponent } from './question/question';
import { CoreSitePluginsQuizAccessRuleComponent } from './quiz-access-rule/quiz-access-rule';
import { CoreSitePluginsUserProfileFieldComponent } from './user-profile-field/user-profile-field';
import { CoreSitePluginsWorkshopAssessmentStrategyComponent } from './workshop-assessment-strategy/workshop-assessment-strategy';

/**
 * Components with "standalone: false" work in templates only when a module declares them, so a new
 * one needs an entry here. If other code is to import its class through this file, it must be
 * added to the named exports at the end as well. The content component is in this list because the
 * templates of the block and of the course format use its element, while its own spec takes the
 * class from its own file.
 */
const COMPONENTS = [
  CoreSitePluginsAssignFeedbackComponent,
  CoreSitePluginsAssignSubmissionComponent,
  CoreSitePluginsBlockComponent,
  CoreSitePluginsCourseFormatComponent,
  CoreSitePluginsModuleIndexComponent,
  CoreSitePluginsOnlyTitleBlockComponent,
  CoreSitePluginsPluginContentComponent,
  CoreSitePluginsQuestionBehaviourComponent,
  CoreSitePluginsQuestionComponent,
  CoreSitePluginsQuizAccessRuleComponent,
  CoreSitePluginsUserProfileFieldComponent,
  CoreSitePluginsWorkshopAssessmentStrategyComponent,
];

/** What shows the things that plugins of a site bring. */
@NgModule({
  imports: [CoreSharedModule, CoreCompileHtmlComponentModule, CoreCourseComponentsModule],
  declarations: COMPONENTS,
  exports: COMPONENTS,
})
export class CoreSitePluginsComponentsModule {}

// The app imports these components through this file: this also loads the module above, which declares the elements of
// their templates.
export {
  CoreSitePluginsAssignFeedbackComponent,
  CoreSitePluginsAssignSubmissionComponent,
  CoreSitePluginsBlockComponent,
  CoreSitePluginsCourseFormatComponent,
  CoreSitePluginsModuleIndexComponent,
  CoreSitePluginsOnlyTitleBlockComponent,
  CoreSitePluginsQuestionBehaviourComponent,
  CoreSitePluginsQuestionComponent,
  CoreSitePluginsQuizAccessRuleComponent,
  CoreSitePluginsUserProfileFieldComponent,
  CoreSitePluginsWorkshopAssessmentStrategyComponent,
};
