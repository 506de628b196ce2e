/*
 * Fetches what a lesson needs ahead of its use: the pages with their files, the attempts and the
 * reports. The play data, the group overviews and the reports of the students are separate entry
 * points that don't call one another. They return nothing; the requests run through the lesson
 * service, and the files found in their answers go to the file queue under the course module's id.
 * The overview or the list of pages has to arrive first, as the later requests are made from it,
 * and those then run side by side.
 */
import { CoreError } from '@/core/classes/errors/error';
import { CoreFilepool } from '@/core/services/filepool';
import { CoreGroups } from '@/core/services/groups';
import { CoreUtils } from '@/core/services/utils';
import { Translate } from '@/core/singletons';
import { ADDON_MOD_LESSON_COMPONENT, AddonModLessonJumps, AddonModLessonPageSubtypes } from '../../../constants';
import type {
  AddonModLessonLessonWSData,
  AddonModLessonPasswordOptions,
  AddonModLessonReadOptions,
  AddonModLessonStudentOverview,
} from '../../../types';
import { AddonModLesson } from '../../lesson';

type Options = AddonModLessonReadOptions & { siteId: string };
type PasswordOptions = AddonModLessonPasswordOptions & { siteId: string };

/** Everything that playing the lesson needs. */
export async function prefetchPlayData(
  lesson: AddonModLessonLessonWSData,
  retake: number,
  { password, ...options }: PasswordOptions,
): Promise<void> {
  // The password goes to the pages alone, the other calls get the options without it. A failure of
  // the timers is swallowed, while a failure of one of the other three rejects the whole.
  await Promise.all([
    prefetchPages(lesson, { ...options, password }),
    CoreUtils.ignoreErrors(AddonModLesson.getTimers(lesson.id, options)), // only few lessons have a time limit
    AddonModLesson.getContentPagesViewedOnline(lesson.id, retake, options),
    AddonModLesson.getQuestionsAttemptsOnline(lesson.id, retake, options),
  ]);
}

async function prefetchPages(lesson: AddonModLessonLessonWSData, options: PasswordOptions): Promise<void> {
  const { siteId, cmId } = options;
  const pages = await AddonModLesson.getPages(lesson.id, options);
  // Worked out before the requests below, as it decides which error is thrown when the jumps can't
  // be fetched.
  const hasRandomBranch = pages.some(({ jumps }) => jumps.includes(AddonModLessonJumps.RANDOM_BRANCH));
  await Promise.all([
    ...pages.map(async ({ page }) => {
      const { contentfiles, answers } = await AddonModLesson.getPageData(lesson, page.id, {
        ...options,
        includeContents: true,
        includeOfflineData: false,
      });
      // An answer may lack either list of files, so both fall back to empty ones: two
      // `answerfiles` and no `responsefiles` add two files.
      const files = [
        ...contentfiles,
        ...answers.flatMap(({ answerfiles = [], responsefiles = [] }) => [...answerfiles, ...responsefiles]),
      ];
      await CoreFilepool.addFilesToQueue(siteId, files, ADDON_MOD_LESSON_COMPONENT, cmId);
    }),
    AddonModLesson.getPagesPossibleJumps(lesson.id, { cmId, siteId, readingStrategy: options.readingStrategy }).catch(
      (error: unknown) => {
        // some sites can't tell the jumps of such a lesson
        throw hasRandomBranch ? new CoreError(Translate.instant('addon.mod_lesson.errorprefetchrandombranch')) : error;
      },
    ),
  ]);
}

/** How the groups of the activity have done. */
export async function prefetchGroupReports(cmId: number, lessonId: number, options: Options): Promise<void> {
  // One overview is fetched for each group, so an activity without groups asks for none here.
  const { groups } = await CoreGroups.getActivityGroupInfo(cmId, undefined, undefined, options.siteId, true);
  await Promise.all(
    groups.map(({ id: groupId }) => AddonModLesson.getRetakesOverview(lessonId, { ...options, groupId })),
  );
}

/** How everybody has done, with the last retake of each. */
export async function prefetchReports(cmId: number, lessonId: number, options: Options): Promise<void> {
  const overview = await AddonModLesson.getRetakesOverview(lessonId, options);
  await Promise.all((overview?.students ?? []).map((student) => prefetchStudent(cmId, lessonId, student, options)));
}

async function prefetchStudent(
  cmId: number,
  lessonId: number,
  { id: userId, attempts }: AddonModLessonStudentOverview,
  options: Options,
): Promise<void> {
  // An empty list gives `undefined`, and the student is skipped. The retake is asked for by its
  // own `try` number, not by its position in the list.
  const last = attempts.at(-1);
  if (!last) return;
  const { answerpages = [] } = await AddonModLesson.getUserRetake(lessonId, last.try, { ...options, userId });
  const essays = answerpages.filter(({ page }) => page?.qtype === AddonModLessonPageSubtypes.ESSAY);
  // The first element of an answer is its HTML, in which the files are looked for. Pages without
  // `answerdata` add nothing.
  const files = essays
    .flatMap(({ answerdata }) => answerdata?.answers ?? [])
    .flatMap(([answer]) => CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(answer));
  await CoreFilepool.addFilesToQueue(options.siteId, files, ADDON_MOD_LESSON_COMPONENT, cmId);
}
