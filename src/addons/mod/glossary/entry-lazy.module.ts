/*
 * Gives the page of a single glossary entry a module that is loaded on demand, with the elements
 * for comments, ratings and tags; its path is empty, so the address and the entrySlug parameter
 * come from the routes that load it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { CoreCommentsComponentsModule } from '@/core/features/comments/components/components.module';
import { CoreRatingComponentsModule } from '@/core/features/rating/components/components.module';
import { CoreTagComponentsModule } from '@/core/features/tag/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { AddonModGlossaryEntryPage } from './pages/entry/entry';

@NgModule({
  imports: [
    RouterModule.forChild([{ path: '', component: AddonModGlossaryEntryPage }]),
    CoreSharedModule,
    CoreCommentsComponentsModule,
    CoreRatingComponentsModule,
    CoreTagComponentsModule,
  ],
  declarations: [AddonModGlossaryEntryPage],
})
export class AddonModGlossaryEntryLazyModule {}
