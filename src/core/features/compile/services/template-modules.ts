import type { Type } from '@angular/core';
import { AddonModAssignComponentsModule } from '@/addons/mod/assign/components/components.module';
import { AddonModWorkshopComponentsModule } from '@/addons/mod/workshop/components/components.module';
import { CoreBlockComponentsModule } from '@/core/features/block/components/components.module';
import { CoreCourseComponentsModule } from '@/core/features/course/components/components.module';
import { CoreCourseDirectivesModule } from '@/core/features/course/directives/directives.module';
import { CoreCoursesComponentsModule } from '@/core/features/courses/components/components.module';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreQuestionComponentsModule } from '@/core/features/question/components/components.module';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreSitePluginsDirectivesModule } from '@/core/features/siteplugins/directives/directives.module';
import { CoreUserComponentsModule } from '@/core/features/user/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';

// What templates of sites can use. Load this file with `import()`, as it needs the features' components.

/** The modules whose elements, directives and pipes every template of a site knows. */
export const TEMPLATE_MODULES: Type<unknown>[] = [
  AddonModWorkshopComponentsModule,
  CoreSharedModule,
  CoreCourseComponentsModule,
  CoreCoursesComponentsModule,
  CoreUserComponentsModule,
  CoreCourseDirectivesModule,
  CoreQuestionComponentsModule,
  AddonModAssignComponentsModule,
  CoreBlockComponentsModule,
  CoreEditorComponentsModule,
  CoreSearchComponentsModule,
  CoreSitePluginsDirectivesModule,
];
