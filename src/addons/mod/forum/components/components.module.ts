/*
 * Declares the Angular components that make up a forum's screens and imports the modules whose
 * elements their templates can use. The forum's list and the single post are exported, so
 * templates of other modules can contain them once they import this module.
 */
import { NgModule } from '@angular/core';
import { CoreCourseActivityComponentsModule } from '@/core/features/course/components/activity-components.module';
import { CoreEditorComponentsModule } from '@/core/features/editor/components/components.module';
import { CoreRatingComponentsModule } from '@/core/features/rating/components/components.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { AddonModForumDiscussionOptionsMenuComponent } from './discussion-options-menu/discussion-options-menu';
import { AddonModForumIndexComponent } from './index/index';
import { AddonModForumPostFormComponent } from './post-form/post-form';
import { AddonModForumPostOptionsMenuComponent } from './post-options-menu/post-options-menu';
import { AddonModForumPostComponent } from './post/post';
import { AddonModForumSortOrderSelectorComponent } from './sort-order-selector/sort-order-selector';

/**
 * These components are not standalone, so each must be declared in exactly one module. The options
 * menu of a discussion and the sort order selector need no export: the list hands over their
 * classes to be opened in a popover or a modal, and no outside template names them.
 */
@NgModule({
  imports: [
    CoreCourseActivityComponentsModule,
    CoreEditorComponentsModule,
    CoreRatingComponentsModule,
    CoreTagComponentsModule,
  ],
  declarations: [
    AddonModForumDiscussionOptionsMenuComponent,
    AddonModForumIndexComponent,
    AddonModForumPostComponent,
    AddonModForumPostFormComponent,
    AddonModForumPostOptionsMenuComponent,
    AddonModForumSortOrderSelectorComponent,
  ],
  exports: [AddonModForumIndexComponent, AddonModForumPostComponent],
})
export class AddonModForumComponentsModule {}

// The app imports the component through this file: this also loads the module above, which declares the elements of its
// template.
export { AddonModForumIndexComponent };
