import { NgModule } from '@angular/core';
import { AddonBlockActivityModulesModule } from './activitymodules/activitymodules.module';
import { AddonBlockActivityResultsModule } from './activityresults/activityresults.module';
import { AddonBlockBadgesModule } from './badges/badges.module';
import { AddonBlockBlogMenuModule } from './blogmenu/blogmenu.module';
import { AddonBlockBlogRecentModule } from './blogrecent/blogrecent.module';
import { AddonBlockBlogTagsModule } from './blogtags/blogtags.module';
import { AddonBlockCalendarMonthModule } from './calendarmonth/calendarmonth.module';
import { AddonBlockCalendarUpcomingModule } from './calendarupcoming/calendarupcoming.module';
import { AddonBlockCommentsModule } from './comments/comments.module';
import { AddonBlockCompletionStatusModule } from './completionstatus/completionstatus.module';
import { AddonBlockCourseListModule } from './courselist/courselist.module';
import { AddonBlockGlobalSearchModule } from './globalsearch/globalsearch.module';
import { AddonBlockGlossaryRandomModule } from './glossaryrandom/glossaryrandom.module';
import { AddonBlockHtmlModule } from './html/html.module';
import { AddonBlockLearningPlansModule } from './learningplans/learningplans.module';
import { AddonBlockMyOverviewModule } from './myoverview/myoverview.module';
import { AddonBlockNewsItemsModule } from './newsitems/newsitems.module';
import { AddonBlockOnlineUsersModule } from './onlineusers/onlineusers.module';
import { AddonBlockPrivateFilesModule } from './privatefiles/privatefiles.module';
import { AddonBlockRecentActivityModule } from './recentactivity/recentactivity.module';
import { AddonBlockRecentlyAccessedCoursesModule } from './recentlyaccessedcourses/recentlyaccessedcourses.module';
import { AddonBlockRecentlyAccessedItemsModule } from './recentlyaccesseditems/recentlyaccesseditems.module';
import { AddonBlockRssClientModule } from './rssclient/rssclient.module';
import { AddonBlockSearchForumsModule } from './searchforums/searchforums.module';
import { AddonBlockSelfCompletionModule } from './selfcompletion/selfcompletion.module';
import { AddonBlockSiteMainMenuModule } from './sitemainmenu/sitemainmenu.module';
import { AddonBlockStarredCoursesModule } from './starredcourses/starredcourses.module';
import { AddonBlockTagsModule } from './tags/tags.module';
import { AddonBlockTimelineModule } from './timeline/timeline.module';

/** The types of blocks that the app can show. */
@NgModule({
  imports: [
    AddonBlockActivityModulesModule,
    AddonBlockActivityResultsModule,
    AddonBlockBadgesModule,
    AddonBlockBlogMenuModule,
    AddonBlockBlogRecentModule,
    AddonBlockBlogTagsModule,
    AddonBlockCalendarMonthModule,
    AddonBlockCalendarUpcomingModule,
    AddonBlockCommentsModule,
    AddonBlockCompletionStatusModule,
    AddonBlockCourseListModule,
    AddonBlockGlobalSearchModule,
    AddonBlockGlossaryRandomModule,
    AddonBlockHtmlModule,
    AddonBlockLearningPlansModule,
    AddonBlockMyOverviewModule,
    AddonBlockNewsItemsModule,
    AddonBlockOnlineUsersModule,
    AddonBlockPrivateFilesModule,
    AddonBlockRecentActivityModule,
    AddonBlockRecentlyAccessedCoursesModule,
    AddonBlockRecentlyAccessedItemsModule,
    AddonBlockRssClientModule,
    AddonBlockSearchForumsModule,
    AddonBlockSelfCompletionModule,
    AddonBlockSiteMainMenuModule,
    AddonBlockStarredCoursesModule,
    AddonBlockTagsModule,
    AddonBlockTimelineModule,
  ],
})
export class AddonBlockModule {}
