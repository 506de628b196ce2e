import { NgModule } from '@angular/core';
import { AddonBadgesModule } from './badges/badges.module';
import { AddonBlogModule } from './blog/blog.module';
import { AddonCalendarModule } from './calendar/calendar.module';
import { AddonCompetencyModule } from './competency/competency.module';
import { AddonCourseCompletionModule } from './coursecompletion/coursecompletion.module';
import { AddonMessageOutputModule } from './messageoutput/messageoutput.module';
import { AddonMessagesModule } from './messages/messages.module';
import { AddonNotesModule } from './notes/notes.module';
import { AddonNotificationsModule } from './notifications/notifications.module';
import { AddonPrivateFilesModule } from './privatefiles/privatefiles.module';
import { AddonQbehaviourModule } from './qbehaviour/qbehaviour.module';
import { AddonQtypeModule } from './qtype/qtype.module';
import { AddonReportModule } from './report/report.module';
import { AddonFilterModule } from './filter/filter.module';
import { AddonModModule } from './mod/mod.module';
import { AddonRemoteThemesModule } from './remotethemes/remotethemes.module';
import { AddonStorageManagerModule } from './storagemanager/storagemanager.module';
import { AddonUserProfileFieldModule } from './userprofilefield/userprofilefield.module';
import { AddonBlockModule } from './block/block.module';
import { AddonEnrolModule } from './enrol/enrol.module';

/** Every add-on. */
@NgModule({
  imports: [
    AddonFilterModule,
    AddonModModule,
    AddonRemoteThemesModule,
    AddonStorageManagerModule,
    AddonUserProfileFieldModule,
    AddonBlockModule,
    AddonEnrolModule,
    AddonBadgesModule,
    AddonBlogModule,
    AddonCalendarModule,
    AddonCompetencyModule,
    AddonCourseCompletionModule,
    AddonMessageOutputModule,
    AddonMessagesModule,
    AddonNotesModule,
    AddonNotificationsModule,
    AddonPrivateFilesModule,
    AddonQbehaviourModule,
    AddonQtypeModule,
    AddonReportModule,
  ],
})
export class AddonsModule {}
