/*
 * Plays with the workshop on a demo site and compares what the site holds with what was saved
 * last. Each `begin` returns `onSite`, which describes the state of the site, and the acts that
 * may be played. An act opens real pages or components, tells `play` what they show, changes the
 * form at random and saves through `play.save`. Both sides are reduced to one text by `describe`,
 * so whatever is compared has to be put together in the same order on either side.
 */
import type { DemoSite } from '../../../../demo-site/site';
import {
  attachmentsArea,
  feedbackArea,
  findAssessment,
  findSubmission,
  workAt,
} from '../../../../demo-site/workshops/work';
import { findWorkshop, type SiteWorkshop } from '../../../../demo-site/workshops/workshops';
import { wordsOf } from '@/core/classes/arrived';
import { CoreCourse } from '@/core/features/course/services/course';
import { CoreFile } from '@/core/services/file';
import type { CoreFileEntry } from '@/core/services/file-helper';
import { CoreTextUtils } from '@/core/services/text-utils';
import { judge, type JudgedFeature, type JudgeOptions } from '@/testing/judge';
import type { Play, PlayedWork } from '@/testing/play';
import { AddonModWorkshopAssessmentStrategyComponent } from './components/assessment-strategy/assessment-strategy';
import { AddonModWorkshopIndexComponent } from './components/index/index';
import { AddonModWorkshopAssessmentPage } from './pages/assessment/assessment';
import { AddonModWorkshopEditSubmissionPage } from './pages/edit-submission/edit-submission';
import { AddonModWorkshopSubmissionPage } from './pages/submission/submission';
import { ADDON_MOD_WORKSHOP_SCHEMA } from './services/database';
import { AddonModWorkshopSyncCronHandler } from './services/handlers/sync-cron';
import { AddonModWorkshop } from './services/workshop';
import { PRACTICE as COURSE, Workshops } from './testing';
import type { AddonModWorkshopSelectedValue } from './types';

const OPTIONS: Pick<JudgeOptions, 'schemas' | 'syncs'> = {
  schemas: [ADDON_MOD_WORKSHOP_SCHEMA],
  syncs: [AddonModWorkshopSyncCronHandler],
};

judge('the site has what was handed in last', {
  ...OPTIONS,
  username: 'aino',
  seeds: [1, 2000018],
  // The work is added without a description here, as the user may have handed in nothing yet.
  async begin(play) {
    const { demoSite } = play;
    const { id: userId } = demoSite.user('aino');
    const workshop = siteWorkshop(demoSite, Workshops.SUBMISSION);
    const module = await CoreCourse.getModule(workshop.cmid, COURSE);
    const own = play.add();
    return {
      // Gives a list rather than one text, so a submission that reached the site twice would show
      // up as two.
      onSite: () =>
        workAt(demoSite, workshop)
          .submissions.filter(({ authorid }) => authorid === userId)
          .map((submission) =>
            describe(submission.title, submission.content, filesIn(demoSite, attachmentsArea(submission))),
          ),
      acts: {
        async 'hand in'() {
          const index = play.open(AddonModWorkshopIndexComponent, { module: { ...module }, courseId: COURSE });
          // Set by hand because `ngOnInit` is not awaited. If it were false at first, the wait
          // below would be over before anything had loaded.
          index.showLoading = true;
          index.ngOnInit();
          await play.until(() => !index.showLoading, 'the workshop is shown');
          // False tells that the act could not be done: something failed, or the workshop offers
          // no way to submit.
          if (play.errors.length || !index.showSubmit) return false;
          const { submission } = index;
          // The title is decoded because submissions carry it as HTML, while the form and the
          // descriptions use plain text.
          play.expect(
            own,
            submission &&
              describe(CoreTextUtils.decodeHTML(submission.title), submission.content, submission.attachmentfiles),
            'the workshop',
          );

          // An id of 0 opens the form for a submission that doesn't exist yet.
          const page = play.open(
            AddonModWorkshopEditSubmissionPage,
            {},
            { courseId: COURSE, cmId: workshop.cmid, submissionId: submission?.id ?? 0 },
          );
          await page.ngOnInit();
          // `files` is the page's own array, not a copy. That is why `changeFiles` has to alter it
          // in place for the page to save the result.
          const { editForm: form, attachments: files } = page;
          if (page.loaded) {
            const { title, content } = form.getRawValue();
            // A form without a title stands for nothing handed in, which matches the missing
            // submission above.
            play.expect(own, title ? describe(title, content, files) : undefined, 'the form');
            // An empty field is filled in any case, since there would be nothing to hand in
            // otherwise; a filled one changes about half the time.
            if (!title || play.pick(2)) form.patchValue({ title: play.write() });
            if (!content || play.pick(2)) form.patchValue({ content: `<p>${play.write()}</p>` });
            await changeFiles(play, files);
            const changed = form.getRawValue();
            play.passTime();
            // The description is worked out before saving starts, so nothing that `save` does to
            // the form can alter what is expected.
            await play.save(own, describe(changed.title, changed.content, files), () => page.save());
          }
          play.close(page);
          await play.settle();
          play.close(index);
          return page.loaded;
        },
      },
    };
  },
});

judge('the site has what people said last of the work of others', {
  ...OPTIONS,
  username: 'aino',
  seeds: [1],
  async begin(play) {
    const { demoSite } = play;
    const { id: userId } = demoSite.user('aino');
    // Drawn once per play, so a play stays with one way of grading.
    const { id, cmid: cmId } = siteWorkshop(
      demoSite,
      play.pickFrom([Workshops.POINTS, Workshops.COMMENTS, Workshops.RUBRIC]),
    );
    const workshop = await AddonModWorkshop.getWorkshop(COURSE, cmId);
    const access = await AddonModWorkshop.getWorkshopAccessInformation(id, { cmId });
    // Has to build its text just as `describeForm` does below: the values, then the feedback, then
    // the files.
    const onSite = (assessmentId: number): string => {
      const { assessment } = findAssessment(demoSite, assessmentId);
      const { answers = [], feedbackauthor } = assessment;
      return describe(describeValues(answers), feedbackauthor, filesIn(demoSite, feedbackArea(assessment)));
    };
    const ids = (await AddonModWorkshop.getReviewerAssessments(id, { cmId })).map((assessment) => assessment.id);
    return playWorks(play, ids, onSite, async (assessmentId, work) => {
      const form = play.open(AddonModWorkshopAssessmentStrategyComponent, {
        workshop,
        access,
        assessmentId,
        userId,
        strategy: workshop.strategy,
        edit: true,
      });
      await form.ngOnInit();
      const { data, files, feedbackControl, hasOverallFeedback } = form;
      // The text can be passed in, so that after a change the description uses what was typed and
      // not what the control holds.
      const describeForm = (text = feedbackControl.value): string =>
        describe(describeValues(data.selectedValues), text, files);
      if (!data.assessment) return false;
      play.expect(work, describeForm(), 'the form');

      // The members that a value has depend on the way of grading, so `in` picks what can be
      // changed. Grades run from 1 to 4 and levels from 3310 to 3312.
      for (const value of data.selectedValues) {
        if ('grade' in value) value.grade = 1 + play.pick(4);
        if ('chosenlevelid' in value) value.chosenlevelid = 3310 + play.pick(3);
        if ('peercomment' in value) value.peercomment = play.write();
      }
      const text = hasOverallFeedback ? `<p>${play.write()}</p>` : '';
      form.onFeedbackChange(text);
      if (hasOverallFeedback) await changeFiles(play, files);
      play.passTime();
      // A rejected save becomes false, so a form that refuses its input counts as not saved and
      // doesn't end the play.
      await play.save(work, describeForm(text), () => form.saveAssessment().catch(() => false));
      return true;
    });
  },
});

judge('the site has what the teacher said last', {
  ...OPTIONS,
  username: 'teacher',
  seeds: [1],
  async begin(play) {
    const { demoSite } = play;
    const workshop = siteWorkshop(demoSite, Workshops.EVALUATION);
    // Decides for the whole play whether the teacher evaluates submissions or assessments. The
    // ids, `onSite` and the pages below all follow it.
    const isAboutWork = !!play.pick(2);
    const { submissions, assessments } = workAt(demoSite, workshop);
    const ids = (isAboutWork ? submissions : assessments).slice(0, 2).map(({ id }) => id);
    const onSite = (id: number): string => {
      if (isAboutWork) {
        // No grade is described as -1, the number that the form uses for it as well.
        const { feedbackauthor, gradeover = -1, published } = findSubmission(demoSite, id).submission;
        return describe(`${gradeover} ${published}`, feedbackauthor);
      }
      const { feedbackreviewer, gradinggradeover = -1, weight } = findAssessment(demoSite, id).assessment;
      // The site keeps this grade in per cent, the form has it in points. With 75 and a best grade
      // of 20, 75 * 20 / 100 gives 15. A negative value is left out of the sum and stays -1.
      const grade = gradinggradeover < 0 ? -1 : Math.round((gradinggradeover * workshop.gradinggrade) / 100);
      return describe(`${grade} ${weight}`, feedbackreviewer);
    };
    return playWorks(play, ids, onSite, async (id, work) => {
      // The id goes in under both names, so the same parameters do for either page.
      const params = { courseId: COURSE, cmId: workshop.cmid, submissionId: id, assessmentId: id };
      const page = isAboutWork
        ? play.open(AddonModWorkshopSubmissionPage, {}, params)
        : play.open(AddonModWorkshopAssessmentPage, {}, params);
      await page.ngOnInit();
      const { evaluation } = page;
      if (!evaluation?.grades.length) return false;

      // The form has either `published` or `weight` besides text and grade, and whichever is there
      // ends up in the same place as in `onSite`.
      const describeForm = (): string => {
        const { text, grade, ...others } = evaluation.form.getRawValue();
        return describe(`${grade} ${'published' in others ? others.published : others.weight}`, text);
      };
      play.expect(work, describeForm(), 'the form');
      const { grade } = evaluation.form.getRawValue();
      // About half the time the grade stays; otherwise it is one from -1 to 19, where -1 takes it
      // away. The weight is from 0 to 4.
      evaluation.form.patchValue({
        text: `<p>${play.write()}</p>`,
        grade: play.pick(2) ? grade : play.pick(21) - 1,
        ...(isAboutWork ? { published: !play.pick(2) } : { weight: play.pick(5) }),
      });
      play.passTime();
      await play.save(work, describeForm(), () => page.saveEvaluation());
      return true;
    });
  },
});

/** Lets somebody change things that the site has from the beginning. */
function playWorks(
  play: Play,
  ids: number[],
  onSite: (id: number) => string,
  change: (id: number, work: PlayedWork) => Promise<unknown>,
): JudgedFeature {
  // Each work starts with what the site has now, so there is something to compare with before the
  // first change.
  const works = ids.map((id) => ({ id, work: play.add(onSite(id)) }));
  return {
    // Keeps the order of `ids`, in which the works were added above.
    onSite: () => ids.map(onSite),
    acts: {
      async change() {
        const { id, work } = play.pickFrom(works);
        const isDone = await change(id, work);
        // Closes what the act opened, also when nothing could be changed, so the next act starts
        // with fresh pages.
        play.closeAll();
        return isDone;
      },
    },
  };
}

/**
 * Turns the id of a course module into its workshop; the two are numbered separately.
 */
const siteWorkshop = (site: DemoSite, cmId: number): SiteWorkshop =>
  findWorkshop(site, site.module(cmId).module.instance);

const filesIn = (site: DemoSite, area: string): { filename: string }[] =>
  site.files.list(area).map(({ path, content }) => {
    const name = path.split('/').at(-1)!;
    // Files made by `changeFiles` contain their own name, so a.txt should have a size of 5.
    // Another size gives a different text and the comparison fails.
    return { filename: content.size === name.length ? name : `${name} with another content` };
  });

/**
 * File names are sorted, as their order may differ between the site and the form: y.txt and x.txt
 * end the text as |x.txt|y.txt.
 */
const describe = (title: string, text?: string | null, files: CoreFileEntry[] = []): string =>
  [title, wordsOf(text), ...files.map((file) => CoreFile.getFileName(file)).sort()].join('|');

/**
 * Numbers are converted so that '3' and 3 read the same, and what is missing or empty drops out. A
 * grade of '3' with the comment "ok", followed by level 3311, gives "3 ok 3311".
 */
const describeValues = (values: AddonModWorkshopSelectedValue[]): string =>
  values
    .flatMap(({ grade, chosenlevelid, peercomment }) => [Number(grade ?? chosenlevelid), peercomment].filter(Boolean))
    .join(' ');

/** Adds a file, removes one, or does nothing. */
async function changeFiles(play: Play, files: CoreFileEntry[]): Promise<void> {
  const name = `${play.write()}.txt`;
  const choice = play.pick(3);
  // Choices 1 and 2 both remove a file if there is one; 0 leaves the list alone.
  if (choice && files.length) files.splice(play.pick(files.length), 1);
  // Looks at the list after the removal. With choice 1, an empty list gets a file, a single file
  // is replaced, and of two files one remains. The name is written as the content, which `filesIn`
  // relies on.
  if (choice === 1 && !files.length) files.push(await CoreFile.writeFile(`tmp/${name}`, name));
}
