import { NgModule } from '@angular/core';
import { AddonModAssignModule } from './assign/assign.module';
import { AddonModBBBModule } from './bigbluebuttonbn/bigbluebuttonbn.module';
import { AddonModBookModule } from './book/book.module';
import { AddonModChatModule } from './chat/chat.module';
import { AddonModChoiceModule } from './choice/choice.module';
import { AddonModDataModule } from './data/data.module';
import { AddonModFeedbackModule } from './feedback/feedback.module';
import { AddonModFolderModule } from './folder/folder.module';
import { AddonModForumModule } from './forum/forum.module';
import { AddonModGlossaryModule } from './glossary/glossary.module';
import { AddonModH5PActivityModule } from './h5pactivity/h5pactivity.module';
import { AddonModImscpModule } from './imscp/imscp.module';
import { AddonModLabelModule } from './label/label.module';
import { AddonModLessonModule } from './lesson/lesson.module';
import { AddonModLtiModule } from './lti/lti.module';
import { AddonModPageModule } from './page/page.module';
import { AddonModQuizModule } from './quiz/quiz.module';
import { AddonModResourceModule } from './resource/resource.module';
import { AddonModScormModule } from './scorm/scorm.module';
import { AddonModSurveyModule } from './survey/survey.module';
import { AddonModUrlModule } from './url/url.module';
import { AddonModWikiModule } from './wiki/wiki.module';
import { AddonModWorkshopModule } from './workshop/workshop.module';

/** Every type of activity. Courses show those that are not here with a way into the browser. */
@NgModule({
  imports: [
    AddonModAssignModule,
    AddonModBBBModule,
    AddonModBookModule,
    AddonModChatModule,
    AddonModChoiceModule,
    AddonModDataModule,
    AddonModFeedbackModule,
    AddonModFolderModule,
    AddonModForumModule,
    AddonModGlossaryModule,
    AddonModH5PActivityModule,
    AddonModImscpModule,
    AddonModLabelModule,
    AddonModLessonModule,
    AddonModLtiModule,
    AddonModPageModule,
    AddonModQuizModule,
    AddonModResourceModule,
    AddonModScormModule,
    AddonModSurveyModule,
    AddonModUrlModule,
    AddonModWikiModule,
    AddonModWorkshopModule,
  ],
})
export class AddonModModule {}
