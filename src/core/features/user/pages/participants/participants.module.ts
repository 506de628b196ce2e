import { NgModule } from '@angular/core';
import { CoreSearchComponentsModule } from '@/core/features/search/components/components.module';
import { CoreSharedModule } from '@/core/shared.module';
import { CoreUserParticipantsPage } from './participants';

/** The list of a course's participants. It is a module of its own, as several features use it. */
@NgModule({
  imports: [CoreSharedModule, CoreSearchComponentsModule],
  declarations: [CoreUserParticipantsPage],
  exports: [CoreUserParticipantsPage],
})
export class CoreUserParticipantsPageModule {}
